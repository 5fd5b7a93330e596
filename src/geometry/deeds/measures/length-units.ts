import { numberOf } from "../../read-number";
import { foot } from "./settings";
import type { UnitKey } from "./types";

interface Unit {
  label: string;
  /** In international feet. */
  feet: number;
  words: string;
  /** For an old measure whose length varied by place and time: what it is taken to be. */
  rough?: string;
}

const TABLE: Record<UnitKey, Unit> = {
  ft: { label: "ft", feet: 1, words: "feet foot feete foote ft ' ’ ′" },
  usft: { label: "US ft", feet: 1200 / 3937 / 0.3048, words: "usft sft" },
  m: { label: "m", feet: 1 / 0.3048, words: "meter meters metre metres m" },
  yd: { label: "yd", feet: 3, words: "yard yards yd yds" },
  in: { label: "in", feet: 1 / 12, words: 'inch inches in " ” ″' },
  mi: { label: "mi", feet: 5280, words: "mile miles mi" },
  rod: {
    label: "rods",
    feet: 16.5,
    words: "rod rods rodd rodds pole poles perch perches perchs pearch pearches pches pchs po pos ps prs pers rd rds",
  },
  ch: { label: "chains", feet: 66, words: "chain chains ch chs chn chns" },
  lk: { label: "links", feet: 0.66, words: "link links lk lks" },
  vara: { label: "varas", feet: 100 / 36, words: "vara varas vr vrs vs" },
  fur: { label: "furlongs", feet: 660, words: "furlong furlongs fur furs" },
  fathom: { label: "fathoms", feet: 6, words: "fathom fathoms fat fats fath faths" },
  pace: {
    label: "paces",
    feet: 2.5,
    words: "pace paces step steps",
    rough: 'a pace read as 2½ feet (a common pace; a "geometrical" pace was 5)',
  },
  ell: { label: "ells", feet: 3.75, words: "ell ells", rough: "an ell read as 3¾ feet (the English ell)" },
  arpent: {
    label: "arpents",
    feet: 191.835,
    words: "arpent arpents",
    rough: "an arpent read as 191.835 feet (the French linear arpent)",
  },
  toise: {
    label: "toises",
    feet: 6.3946,
    words: "toise toises",
    rough: "a toise read as 6.3946 feet (the French toise)",
  },
  league: {
    label: "leagues",
    feet: 15840,
    words: "league leagues",
    rough: "a league read as 3 miles (the English league; a Spanish league was 5,000 varas, about 2.6 miles)",
  },
  cubit: { label: "cubits", feet: 1.5, words: "cubit cubits", rough: "a cubit read as 1½ feet" },
};

const KEYS = Object.keys(TABLE) as UnitKey[];

const eachUnit = <T>(pick: (unit: Unit) => T) =>
  Object.fromEntries(KEYS.map((key) => [key, pick(TABLE[key])])) as Record<UnitKey, T>;

/** Feet per unit, in international feet. */
export const UNITS = eachUnit(({ feet }) => feet);
export const UNIT_LABEL = eachUnit(({ label }) => label);

const KEY_OF_WORD = new Map(KEYS.flatMap((key) => [key, ...TABLE[key].words.split(" ")].map((word) => [word, key])));

/** The words that name the US survey foot may stand together or apart: "U.S. Survey Feet", "usft". */
const US_SURVEY_FOOT = /^u(?:s|\.s\.)\s*(?:survey)?\s*(?:ft|feet|foot)$/;

/** The unit that a word names, in any case and with or without a final full stop. */
export function canonicalUnit(word: unknown): UnitKey | null {
  if (word === null || word === undefined) return null;
  const plain = String(word)
    .trim()
    .toLowerCase()
    .replace(/(?<=..)\.$/s, "");
  return (
    KEY_OF_WORD.get(plain) ?? KEY_OF_WORD.get(plain.replace(/\.$/, "")) ?? (US_SURVEY_FOOT.test(plain) ? "usft" : null)
  );
}

/** What an old measure's length was taken to be, for the units whose length is only roughly known. */
export const roughNote = (unit: string): string | undefined => TABLE[unit as UnitKey]?.rough;

/** Whether one length can go on in the other unit, as in "4 rods and 3 links". Old measures' order isn't known for certain. */
export function isShorter(unit: UnitKey | null, before: UnitKey | null): boolean {
  if (!unit || !before) return false;
  return UNITS[unit] < UNITS[before] || (unit !== before && [unit, before].some((key) => TABLE[key].rough));
}

/** A unit's length in feet of the foot in force; not a number when nothing says it. */
export function unitLength(word: unknown, factor?: unknown): number {
  const given = numberOf(factor);
  if (given > 0) return given;
  const key = canonicalUnit(word);
  if (!key) return Number.NaN;
  // A deed's feet, rods and chains are counted in the project's own feet, whichever those are. Only what is defined in
  // meters, or as a survey foot, has another length there.
  if (foot() === "us_ft" && key === "usft") return 1;
  if (foot() === "us_ft" && key === "m") return 3937 / 1200;
  return TABLE[key].feet;
}
