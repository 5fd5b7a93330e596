import type { SpeechWords } from "./types";

/** What a surveyor says, as a surveyor writes it: "north forty five degrees east" is N 45° E. Other words stay. */
export const CorvaneSpeechWords: SpeechWords = { number, tidy };

const ONES = new Map(
  "zero one two three four five six seven eight nine ten eleven twelve thirteen fourteen fifteen sixteen seventeen eighteen nineteen"
    .split(" ")
    .map((word, value) => [word, value]),
)
  .set("oh", 0)
  .set("o", 0);
const TENS = new Map(
  "twenty thirty forty fifty sixty seventy eighty ninety".split(" ").map((word, i) => [word, 20 + 10 * i]),
).set("fourty", 40);

/** A spoken number's value. Groups stand side by side, "four fifteen" as 415, unless hundreds or thousands were said. */
function number(said: string): number | null {
  const words = said.toLowerCase().replaceAll("-", " ").trim().split(/\s+/).filter(Boolean);
  if (!words.length) return null;
  const groups: string[] = [];
  let group: number | null = null;
  let thousands = 0;
  let hundreds = 0; // said since the last "thousand"
  let scaled = false;

  const close = () => {
    if (group !== null) groups.push(String(group));
    group = null;
  };
  for (const word of words) {
    const ones = ONES.get(word);
    const tens = TENS.get(word);
    if (/^\d+$/.test(word)) {
      close();
      groups.push(word);
    } else if (word === "hundred" || word === "thousand") {
      close();
      const base = groups.pop();
      if (word === "hundred") hundreds += Number(base ?? 1) * 100;
      else {
        thousands += (hundreds + Number(base ?? (hundreds ? 0 : 1))) * 1000;
        hundreds = 0;
      }
      scaled = true;
    } else if (tens !== undefined) {
      close();
      group = tens;
    } else if (ones !== undefined) {
      const joins: boolean = group !== null && group >= 20 && group % 10 === 0 && ones < 10;
      const before: number = joins ? group! : 0;
      if (!joins) close();
      group = before + ones;
    } else return null;
  }
  close();
  if (!scaled) return Number(groups.join(""));
  return groups.reduce((sum, value) => sum + Number(value), thousands + hundreds);
}

const WORD = `(?:\\d+|${[...ONES.keys(), ...TENS.keys(), "hundred", "thousand"].sort((a, b) => b.length - a.length).join("|")})`;
const NUMBER = `(${WORD}(?:[\\s-]+${WORD})*)`;
const GAP = "[\\s,]+";
const part = (unit: string) => `(?:${GAP}(?:and\\s+)?${NUMBER}\\s*(?:${unit}))?`;

const BEARING = new RegExp(
  `\\b(north|south|n|s)\\b\\.?${GAP}${NUMBER}\\s*(?:degrees?\\b|deg\\b\\.?|°)${part("minutes?\\b|min\\b\\.?|[′'’]")}${part('seconds?\\b|sec\\b\\.?|[″"”]')}${GAP}(east|west|e|w)\\b\\.?`,
  "gi",
);
// "Page one hundred and two" is left as heard: nobody can tell whether the two is the page's.
const BOOK_PAGE = new RegExp(
  `\\bbook${GAP}${NUMBER}${GAP}(?:at\\s+)?page${GAP}${NUMBER}\\b(?![\\s-]+(?:and\\s+)?${WORD}\\b)`,
  "gi",
);
/** A number in digits ends before a word: "page 388 one of the two" speaks of page 388. */
const DIGITS_FIRST = /^\d+(?:[\s-]+\d+)*(?=[\s-]+(?!hundred|thousand)[a-z])/i;
const DIGITS_LATER = /(?<=[a-z])(?<!hundred|thousand)[\s-]+\d/i;

function tidy(text: string | null | undefined): string {
  return (text ?? "")
    .replace(BEARING, bearing)
    .replace(BOOK_PAGE, (heard: string, one: string, two: string) => {
      const [digits = two] = DIGITS_FIRST.exec(two) ?? [];
      const [book, page] = [number(one), number(digits)];
      const isUnclear = DIGITS_FIRST.test(one) || DIGITS_LATER.test(one) || DIGITS_LATER.test(digits);
      return isUnclear || book === null || page === null
        ? heard
        : `Book ${book}, Page ${page}${two.slice(digits.length)}`;
    })
    .replace(/(?<!\s)\s+([,.])/g, "$1")
    .trim();
}

function bearing(heard: string, from: string, degrees: string, minutes?: string, seconds?: string, to = ""): string {
  const [whole, ...parts] = [degrees, minutes, seconds].map((said) => (said === undefined ? undefined : number(said)));
  if (whole === null || whole === undefined || whole > 90) return heard;
  if (parts.some((value) => value === null || (value !== undefined && value >= 60))) return heard;
  const written = parts.map((value, i) => (value === undefined ? "" : `${String(value).padStart(2, "0")}${"′″"[i]}`));
  return `${from.charAt(0).toUpperCase()} ${whole}°${written.join("")} ${to.charAt(0).toUpperCase()}`;
}
