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

const DECIMALS = new Map([
  ["tenths", 10],
  ["hundredths", 100],
]);

const VOCABULARY = [...NUMBER_WORDS.keys(), ...PARTS.keys(), ...DECIMALS.keys(), "hundred", "thousand", "and", "a"];
const RUN = new RegExp(`(?:\\b(?:${VOCABULARY.join("|")})\\b[\\s-]*)+`, "gi");

/** "One hundred and no/100 feet". As long as it was. */
const withoutNo = (text: string) => text.replace(/\bno(?= ?\/ ?100\b)/gi, "00");

/** "Thirty-two one-hundredths" has thirty-two of them, and "twenty-one hundredths" twenty-one. */
const ONE_OF_PARTS = new RegExp(
  String.raw`(?:(?<=\b(?:${UP_TO_NINETEEN.replaceAll(" ", "|")})[\s-]+)one[\s-]+|` +
    String.raw`(?<=\b(?:${TENS.replaceAll(" ", "|")})\s+)one-)(?=(?:ten|hundred)ths\b)`,
  "g",
);

/** "Lot four one hundred feet" has two numbers. */
const NEXT_NUMBER = new RegExp(
  String.raw`(?<=\b(?:${UP_TO_NINETEEN.replaceAll(" ", "|")})[\s-]+)(?=(?:${[...NUMBER_WORDS.keys()].join("|")})\b)` +
    String.raw`(?!one[\s-]+(?:ten|hundred)ths\b)`,
  "i",
);

/** The text with each number in words replaced. */
function withNumbers(text: string, replaced: (number: string) => string): string {
  return text.replace(RUN, (run) => run.split(NEXT_NUMBER).map(replaced).join(""));
}

/** Turns the numbers that older deeds write out into figures: "one hundred and twenty" is 120. */
export function wordsToNumbers(text: string): string {
  return withNumbers(withoutNo(text.replace(/\bhalfe\b/gi, "half")), (number) => {
    const words =
      number
        .toLowerCase()
        .replace(ONE_OF_PARTS, "")
        .match(/[a-z]+/g) ?? [];
    if (!words.some(isCounted)) return number;
    return `${addUp(words)}${/\s$/.test(number) ? " " : ""}`;
  });
}

/** The text with a row of nines for each number in words. Nothing moves, so what is found in it stands there in the text. */
export function numbersMarked(text: string): string {
  return withNumbers(withoutNo(text.replace(/\bhalfe\b/gi, "half ")), (run) => {
    const [joining] = /^(?:(?:and|a)\b[\s-]*)*/i.exec(run)!;
    const number = run.slice(joining.length);
    return joining + number.trimEnd().replace(/./gs, "9") + number.slice(number.trimEnd().length);
  });
}

const isCounted = (word: string) => word !== "and" && word !== "a";

function addUp(words: readonly string[]): number {
  let total = 0;
  let group = 0;
  let fraction = 0;
  /** What the group was at the last "and": "ninety-nine and five tenths" has five of them. */
  let before = 0;
  words.forEach((word, i) => {
    const part = PARTS.get(word);
    const decimal = DECIMALS.get(word);
    if (decimal !== undefined) {
      fraction += (group - before) / decimal;
      group = before;
    } else if (word === "and") before = group;
    else if (part !== undefined) {
      // "Three quarters" counts quarters, and "twenty half" doesn't count twenty halves.
      const last = NUMBER_WORDS.get(words[i - 1] ?? "") ?? 0;
      const count = last >= 1 && last <= 9 ? last : 0;
      group -= count;
      fraction += part * (count || 1);
    } else if (word === "hundred") group = (group || 1) * 100;
    else if (word === "thousand") {
      total += (group || 1) * 1000;
      group = before = 0;
    } else group += NUMBER_WORDS.get(word) ?? 0;
  });
  return total + group + fraction;
}
