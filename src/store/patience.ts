/** A server that says nothing for so long won't say anything any more: the line is dead, though nobody was told. */
const USUAL_MS = 30_000;

const MS_BY_ROUTE = new Map([
  ["status", 10_000], // a start goes on from it: it asks again, and says that the server is away
  // What the server does first takes a while: it goes through a disk, or visits websites.
  ...["storage", "projects/deleted", "registry/probe", "browser/open"].map((route) => [route, 120_000] as const),
  ["deedmap/convert", 600_000], // a large drawing's conversion, given up, would go on unseen
  ["chat", 600_000], // Merro may think before the first word, and whoever asked looks after the question meanwhile
]);

/** The slowest line that a save or a scan still gets through, in bytes a millisecond. No browser tells how far it is. */
const SLOW_LINE = 8;

/** For how many milliseconds a request's server may be silent. Each part of its answer gives it as long again. */
export function patienceFor(path: string, body?: unknown): number {
  const { size = 0, length = size } = (body ?? {}) as { size?: number; length?: number };
  return (MS_BY_ROUTE.get(path.split("?")[0]!) ?? USUAL_MS) + length / SLOW_LINE;
}
