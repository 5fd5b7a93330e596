/** Words and their full stop, after which a sentence goes on. */
const ABBR = new Set(
  "st jr sr inc co corp ltd llc rd ave dr mr mrs ms no nos bk pg vol mt ft ln blvd hwy rte rt al etc approx e.g i.e n s e w".split(
    " ",
  ),
);

/** The letters and dots before a last full stop. */
const LAST_WORD = /(?:^|\s)(\p{L}[\p{L}.]{0,6})\.$/u;

export const inOneLine = (text: unknown): string =>
  String(text ?? "")
    .replace(/\s+/g, " ")
    .trim();

/** "Oak Rd." and "R." end no sentence. */
export function sentences(text: string): string[] {
  const found: string[] = [];
  let sentence = "";
  for (const piece of inOneLine(text).split(/(?<=[.?!]) /)) {
    sentence = sentence ? `${sentence} ${piece}` : piece;
    if (goesOn(sentence)) continue;
    found.push(sentence);
    sentence = "";
  }
  return sentence ? [...found, sentence] : found;
}

function goesOn(sentence: string): boolean {
  const word = LAST_WORD.exec(sentence)?.[1];
  return word !== undefined && (word.length === 1 || ABBR.has(word.toLowerCase().replace(/\.+$/, "")));
}

/** Whole sentences within so many characters; where not even one fits, whole words and "…". */
export function cut(text: string, length: number): string {
  const whole = inOneLine(text);
  if (whole.length <= length) return whole;
  let kept = "";
  for (const sentence of sentences(whole)) {
    const longer = kept ? `${kept} ${sentence}` : sentence;
    if (longer.length > length) break;
    kept = longer;
  }
  if (kept) return kept;
  const start = whole.slice(0, Math.max(0, length - 1));
  const words = start.includes(" ") ? start.slice(0, start.lastIndexOf(" ")) : start;
  return `${words.replace(/[\uD800-\uDBFF]$|[ ,;:]+$/, "")}…`; // nor is a character halved
}
