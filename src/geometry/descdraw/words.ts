const FRACTIONS: Record<string, string> = {
  "½": "1/2",
  "¼": "1/4",
  "¾": "3/4",
  "⅓": "1/3",
  "⅔": "2/3",
  "⅛": "1/8",
  "⅜": "3/8",
  "⅝": "5/8",
  "⅞": "7/8",
};

/** Writes fraction characters out, apart from the figure before them: 16½ is 16 1/2. */
export const fixFractions = (text: string): string => text.replace(/[½¼¾⅓⅔⅛⅜⅝⅞]/g, (sign) => ` ${FRACTIONS[sign]}`);

const UP_TO_NINETEEN =
  "zero one two three four five six seven eight nine ten eleven twelve thirteen fourteen fifteen sixteen seventeen eighteen nineteen";
const TENS = "twenty thirty forty fifty sixty seventy eighty ninety";

const NUMBER_WORDS = new Map<string, number>([
  ...UP_TO_NINETEEN.split(" ").map((word, value): [string, number] => [word, value]),
  ...TENS.split(" ").map((word, place): [string, number] => [word, 20 + 10 * place]),
  ["fourty", 40],
]);

const PARTS = new Map([
  ["half", 0.5],
  ["quarter", 0.25],
  ["quarters", 0.25],
]);

const VOCABULARY = [...NUMBER_WORDS.keys(), ...PARTS.keys(), "hundred", "thousand", "and", "a"].join("|");
const RUN = new RegExp(`(?:\\b(?:${VOCABULARY})\\b[\\s-]*)+`, "gi");

/** Turns the numbers that older deeds write out into figures: "one hundred and twenty" is 120. */
export function wordsToNumbers(text: string): string {
  return text.replace(/\bhalfe\b/gi, "half").replace(RUN, (run) => {
    const words = run.toLowerCase().match(/[a-z]+/g) ?? [];
    if (words.every((word) => word === "and" || word === "a")) return run;
    return `${addUp(words)}${/\s$/.test(run) ? " " : ""}`;
  });
}

function addUp(words: readonly string[]): number {
  let total = 0;
  let group = 0;
  let fraction = 0;
  words.forEach((word, i) => {
    const part = PARTS.get(word);
    if (part !== undefined) {
      // "Three quarters" counts quarters, and "twenty half" doesn't count twenty halves.
      const before = NUMBER_WORDS.get(words[i - 1] ?? "") ?? 0;
      const count = before >= 1 && before <= 9 ? before : 0;
      group -= count;
      fraction += part * (count || 1);
    } else if (word === "hundred") group = (group || 1) * 100;
    else if (word === "thousand") {
      total += (group || 1) * 1000;
      group = 0;
    } else group += NUMBER_WORDS.get(word) ?? 0;
  });
  return total + group + fraction;
}
