/** Titles as a seed makes them up: owners and strangers sell, divide, mortgage, die, and cut their land into lots. */
import type { ChainDoc, EventRecord, Fields, LineRecord } from "./types";

// biome-ignore format: a table reads best in rows
const PEOPLE = [
  "Ann Day", "Cal Day", "Ben Day and Mary Day, husband and wife", "Estate of Ann Day", "Day, Cal", "Eve Poe",
  "Eve Poe, Trustee of the Poe Family Trust", "Max Orr", "Elm Savings Bank", "Gulf Oil Company", "José Núñez", "Jose Nunez",
];
// biome-ignore format: a table reads best in rows
const PAPERS: readonly Fields[] = [
  ...["Warranty deed", "Warranty deed", "Quitclaim deed", "Mortgage", "Discharge of mortgage", "Mineral deed", "Lease",
    "Correction deed", "Transfer on death deed", "Partition deed"].map((type) => ({ kind: "deed", instrument: { type } })),
  { kind: "plan", instrument: { type: "Recorded plan" } },
  { kind: "probate", instrument: { type: "Probate decree" } },
  { kind: "foreclosure", instrument: { type: "Foreclosure" } },
  { kind: "deed", instrument: { type: "Death certificate" } },
];

export function randomFrom(seed: number): () => number {
  let state = seed;
  return () => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return state / 2 ** 32;
  };
}

export function madeUpTitle(seed: number): ChainDoc {
  const random = randomFrom(seed);
  for (let round = 0; round < 8; round++) random();
  const one = <T>(of: readonly T[]): T => of[Math.floor(random() * of.length)]!;
  const lines: LineRecord[] = [{ id: "A", name: "Lot A" }];
  const events: EventRecord[] = [];
  const deeds = 3 + Math.floor(random() * 9);
  const gone = new Set<string>();
  let year = 1900;
  for (let at = 0; at < deeds; at++) {
    year += one([0, 1, 3, 8]);
    const splits = at > 0 && random() < 0.2;
    if (splits) {
      const id = String.fromCharCode(65 + lines.length);
      lines.push({ id, name: `Lot ${id}`, from: one(lines.filter(({ id }) => !gone.has(id))).id });
    }
    const line = splits ? lines.at(-1)!.id : one(lines.filter(({ id }) => !gone.has(id))).id;
    const known = events.filter((event) => event.line === line).map(({ grantee }) => grantee);
    const paper = one(PAPERS);
    const isPlan = paper.kind === "plan";
    const grantee = isPlan ? undefined : one(PEOPLE);
    const shares = !isPlan && random() < 0.25 && [{ name: one(PEOPLE), share: "1/2" }, { name: one(PEOPLE) }];
    const others = lines.filter(({ id }) => id !== line && !gone.has(id) && events.some((event) => event.line === id));
    const merged = !splits && others.length > 0 && random() < 0.1 ? one(others).id : null;
    if (merged) gone.add(merged);
    events.push({
      id: `e${at + 1}`,
      line,
      date: `${year}`,
      ...paper,
      grantor: random() < 0.7 ? (known.at(-1) ?? one(PEOPLE)) : one(PEOPLE),
      grantee,
      ...(shares && { shares }),
      ...(merged && { merges: [merged] }),
    });
  }
  return { chain: "0.4", title: "Made up", rev: 1, lines, events, revisions: [] };
}
