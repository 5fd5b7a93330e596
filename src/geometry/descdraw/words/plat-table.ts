import { parseAngle } from "../angle";

const NAME = String.raw`[LC]-?\d{1,3}`;
/** "L1 | N 3°00'00" E 120.00", and the table's heading above */
const ROW = new RegExp(String.raw`(?:^[ \t]*(?:line|curve)\b.*\n)*^[ \t]*(${NAME})[ \t:|]+(.*\d\W*[EW]\b.*)\n?`, "gim");
/** "Thence | L1", "thence along curve | C1 to a pin", but not where the call's own bearing stands behind it */
const NAMED = new RegExp(
  String.raw`(?<=\bthence,?\s+(?:(?:along|with|by|on|said|line|curve)\s+)*)${NAME}\b(?!(?:(?!\bthence\b)[^;\n])*\b[NS]\W{0,2}\d)`,
  "gi",
);
const ANGLE = /\d+°(?:\s?\d+['’′])?(?:\s?\d+["”″])?/;

/** A plan's text may only name its calls, and have them in a table below: the text with each where it is named. */
export function withTablesCalls(text: string): string {
  if (text.search(NAMED) < 0) return text;
  const calls = new Map([...text.matchAll(ROW)].map(([, name, row]) => [name!.toUpperCase(), callOf(row!)]));
  return calls.size ? text.replace(ROW, "").replace(NAMED, (name) => calls.get(name.toUpperCase()) ?? name) : text;
}

/** Of a curve's lengths, in whatever order they stand, the chord is the one that a radius and the angle make. */
function callOf(row: string): string | undefined {
  const [bearing = ""] = /\b[NS]\W{0,2}\d.*?[EW]\b/i.exec(row) ?? [];
  const rest = row.replace(bearing, "");
  const [angle] = ANGLE.exec(rest) ?? [];
  const lengths = rest.replace(ANGLE, "").match(/\d[\d,]*(?:\.\d+)?(?:\s?(?:['’′]|feet|ft|m)(?!\w))?/g) ?? [];
  if (!angle) return lengths.length === 1 ? `${bearing} ${lengths[0]}` : undefined;
  const turn = ((parseAngle(angle)?.deg ?? 0) * Math.PI) / 180;
  const figures = lengths.map((length) => Number.parseFloat(length.replace(",", "")));
  const chords = figures.map((radius) => 2 * radius * Math.sin(turn / 2));
  const chord = figures.findIndex((one) => chords.some((other) => Math.abs(other - one) < 0.02));
  return chord < 0 ? undefined : `a curve, chord ${bearing} ${lengths[chord]}`;
}
