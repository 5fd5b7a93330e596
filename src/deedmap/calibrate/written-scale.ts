/** Feet in each unit that a scale bar or a written scale may be in, by the unit's word. */
export const UNIT_FEET: Readonly<Record<string, number>> = {
  ...feetOf(1, "feet foot ft"),
  ...feetOf(3.280839895, "meters meter metres metre m"),
  ...feetOf(66, "chains chain ch"),
  ...feetOf(16.5, "rods rod poles perches"),
  ...feetOf(0.66, "links"),
  ...feetOf(3, "yards yard yd"),
  ...feetOf(5280, "miles mile mi"),
  ...feetOf(3280.839895, "kilometers km"),
};

function feetOf(feet: number, words: string): Record<string, number> {
  return Object.fromEntries(words.split(" ").map((word) => [word, feet]));
}

/** For a word read off a sheet, which may be any: null where it is no unit known here. */
export function unitFeet(word: string): number | null {
  for (const known of [word, word.replace(/s$/, "")]) if (Object.hasOwn(UNIT_FEET, known)) return UNIT_FEET[known]!;
  return null;
}

/** A scale in words, as "1 inch = 200 feet" or "1:2400". */
export interface WrittenScale {
  /** Feet on the ground for an inch on the paper. */
  feetPerInch: number;
  text: string;
}

const NUMBER = String.raw`(\d[\d.]*|\.\d[\d.]*)`;
const UNITS = "'|ft|feet|foot|m(?![a-z])|met(?:er|re)s?|chains?|rods?";
const INCH_TO = new RegExp(String.raw`(?<![\d.])1\s*(?:"|inches|inch|in\.?)\s*=\s*${NUMBER}\s*(${UNITS})`);
const RATIO = new RegExp(String.raw`(?<![\d.])1\s*:\s*${NUMBER}`);

export function parseWrittenScale(text: unknown): WrittenScale | null {
  const written = String(text ?? "");
  const plain = written.toLowerCase().replaceAll(",", "");
  const [, length, unit] = INCH_TO.exec(plain) ?? [];
  const ratio = unit ? null : RATIO.exec(plain)?.[1];
  const feetPerInch = unit ? Number(length) * (unit === "'" ? 1 : unitFeet(unit)!) : Number(ratio) / 12;
  return (unit || ratio) && feetPerInch > 0 ? { feetPerInch, text: written } : null;
}
