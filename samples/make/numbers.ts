/** Numbers, dates and areas as clerks of three centuries wrote them. */
const SMALL =
  "zero one two three four five six seven eight nine ten eleven twelve thirteen fourteen fifteen sixteen seventeen eighteen nineteen".split(
    " ",
  );
const TENS = "- - twenty thirty forty fifty sixty seventy eighty ninety".split(" ");

export function inWords(number: number): string {
  if (number < 20) return SMALL[number]!;
  if (number < 100) return TENS[Math.floor(number / 10)]! + (number % 10 ? `-${SMALL[number % 10]}` : "");
  const [unit, name] = number < 1000 ? [100, "hundred"] : [1000, "thousand"];
  const rest = number % unit;
  const joint = unit === 1000 && rest >= 100 ? " " : " and ";
  return `${inWords(Math.floor(number / unit))} ${name}${rest ? joint + inWords(rest) : ""}`;
}

const ORDINALS: Record<string, string> = {
  one: "first",
  two: "second",
  three: "third",
  five: "fifth",
  eight: "eighth",
  nine: "ninth",
  twelve: "twelfth",
  twenty: "twentieth",
  thirty: "thirtieth",
};

function ordinal(number: number): string {
  const parts = inWords(number).split("-");
  const last = parts.pop()!;
  return [...parts, ORDINALS[last] ?? `${last}th`].join("-");
}

const MONTHS = "January February March April May June July August September October November December".split(" ");

const partsOf = (date: string) => date.split("-").map(Number) as [number, number, number];

/** May 14, 1872 */
export function longDate(date: string): string {
  const [year, month, day] = partsOf(date);
  return `${MONTHS[month - 1]} ${day}, ${year}`;
}

/** fourteenth day of May */
export function dayInWords(date: string): string {
  const [, month, day] = partsOf(date);
  return `${ordinal(day)} day of ${MONTHS[month - 1]}`;
}

/** one thousand eight hundred and seventy-two */
export const yearInWords = (date: string): string => {
  const year = partsOf(date)[0];
  return `one thousand ${inWords(year - 1000)}`;
};

export const yearOf = (date: string): number => partsOf(date)[0];

/** In an acre. */
export const SQUARE_FEET = 43_560;

/** As a compass surveyor gave it: to the quarter of an acre, or in square rods. */
export function acresInWords(squareFeet: number): string {
  const quarters = Math.round((squareFeet / SQUARE_FEET) * 4);
  if (quarters < 3) return `${inWords(Math.round(squareFeet / 272.25))} square rods`;
  const whole = Math.floor(quarters / 4);
  const part = ["", "one quarter", "one half", "three quarters"][quarters % 4]!;
  if (!whole) return `${part} of an acre`;
  return `${inWords(whole)} ${part ? `and ${part} acres` : whole === 1 ? "acre" : "acres"}`;
}

export const acres = (squareFeet: number, decimals: number): string => (squareFeet / SQUARE_FEET).toFixed(decimals);
