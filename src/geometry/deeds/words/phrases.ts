/**
 * An expression that finds whole phrases in a deed's words. Brackets hold what may be missing:
 * - "to the, feet": either of the two;
 * - "the|said curve(s)": "the curve", "said curves";
 * - "(also) being": with or without the word;
 * - "the … corner": with up to three words between, as in "the true north corner";
 * - "# feet": with a number in figures;
 * - "north*": with any ending, as in "northerly".
 */
export const anyOf = (...rows: readonly string[]): string =>
  String.raw`\b(?:${rows.join(", ").split(", ").map(patternOf).join("|")})\b`;

function patternOf(phrase: string): string {
  const words = phrase.match(/\(.*?\)(?= )|\S+/g) ?? [];
  const patterns = words.map((word, i) => {
    if (word === "…") return String.raw`(?:\w+[ -]+){0,3}?`;
    const letters = word
      .replace(/(?<=\w)\((\w+)\)/g, "(?:$1)?")
      .replace(/^\(/, "(?:")
      .replaceAll(".", String.raw`\.`)
      .replaceAll("#", String.raw`[\d.½]+`)
      .replaceAll("*", String.raw`\w*`)
      .replaceAll(" ", String.raw`\s+`);
    if (word.startsWith("(")) return String.raw`(?:${letters}\s+)?`;
    return `(?:${letters})${i < words.length - 1 ? String.raw`\s+` : ""}`;
  });
  return patterns.join("");
}

/** Finds what any of the patterns does, in capitals or not. */
export const expression = (...patterns: readonly string[]): RegExp => new RegExp(patterns.join("|"), "i");

/** The text with each row's words in place of what its expression finds, one row behind the other. */
export const replaced = (text: string, rows: readonly [RegExp, string][]): string =>
  rows.reduce((words, [written, meant]) => words.replace(written, meant), text);
