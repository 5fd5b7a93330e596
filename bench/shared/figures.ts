/** Takes times beside a reference's and prints them. */

export const median = (values: readonly number[]): number => values.toSorted((a, b) => a - b)[values.length >> 1]!;

export async function timeOf(work: () => unknown): Promise<number> {
  (globalThis as { gc?(): void }).gc?.(); // so that nobody pays for what was left lying before
  const start = performance.now();
  await work();
  return performance.now() - start;
}

export async function typicalTime(work: () => unknown, rounds = 9): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < rounds; round++) times.push(await timeOf(work));
  return median(times);
}

/** What two works took, in milliseconds: medians of several rounds. */
export interface Race {
  ours: number;
  reference: number;
}

/** Runs both in turn, so that whatever else the machine does meanwhile falls on both alike. */
export async function race(ours: () => unknown, reference: () => unknown, rounds = 7): Promise<Race> {
  const times: Race[] = [];
  for (let round = 0; round <= rounds; round++) {
    const taken = { ours: await timeOf(ours), reference: await timeOf(reference) };
    if (round > 0) times.push(taken); // the first is slow while the code is being compiled
  }
  return { ours: median(times.map((time) => time.ours)), reference: median(times.map((time) => time.reference)) };
}

/** "Chain.build of 20,000 instruments  96 ms; JSON.parse  43 ms: 2.23 times, at most 6" */
export function tell(what: string, { ours, reference }: Race, than: string, most: number): void {
  const times = ours / reference;
  const verdict = `${times.toFixed(2)} times, at most ${most}${missed(times, most)}`;
  console.log(`${what.padEnd(WIDTH)} ${figure(ours)} ms; ${than} ${figure(reference)} ms: ${verdict}`);
}

/** A time, or another figure, that has a bound of its own. */
export function tellWithin(what: string, value: number, most: number, unit = "ms"): void {
  console.log(`${what.padEnd(WIDTH)} ${figure(value)} ${unit}, at most ${most} ${unit}${missed(value, most)}`);
}

const WIDTH = 56;
const missed = (value: number, most: number) => (value > most ? "  MISSED" : "");
const figure = (value: number) => value.toFixed(value < 10 ? 2 : 0).padStart(6);
