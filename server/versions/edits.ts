/**
 * A text by its lines, each with its own line end. They stay the bytes that they are: as many pieces of text, a large
 * chain's million lines keep the server busy with clearing them away.
 */
export interface Lines {
  bytes: Buffer;
  /** Where each line begins, and last where the text ends. */
  starts: Uint32Array;
}

/** Lines as runs of an earlier text's, each [first line, how many], and new words between them, a letter for each byte. */
export type Edits = (string | [from: number, count: number])[];

const LINE_END = 10;

/** Shorter runs stand anywhere: a closing bracket is no place to go on from. */
const LEAST_RUN = 3;

/** A change mostly moves what follows it by so many lines at the most. */
const NEAR = 50;

/** Most of a document that is saved again is as it was, and in the same order. */
export function editsFrom(old: Lines, now: Lines): Edits {
  const [oldCount, count] = [countOf(old), countOf(now)];
  let places: Map<string, number> | undefined;
  const runFrom = (from: number, at: number): number => {
    let length = 0;
    while (from + length < oldCount && at + length < count && isSame(old, from + length, now, at + length)) length++;
    return length;
  };

  /** Where the earlier text goes on with this line: near by, or else, once many lines were looked for, anywhere. */
  function goesOn(next: number, at: number, missed: number): number {
    const first = Math.max(0, next - NEAR);
    for (let from = first; from < next + NEAR; from++) if (runFrom(from, at) >= LEAST_RUN) return from;
    if (missed < NEAR) return oldCount;
    places ??= placesIn(old); // of a large chain this takes longer than all the rest
    return places.get(textOf(now, at, at + 1)) ?? oldCount;
  }

  const edits: Edits = [];
  let fresh = 0; // the first of the new lines before this one
  let missed = 0;
  let next = 0; // where the earlier text goes on
  for (let at = 0; at < count; ) {
    let [from, length] = [next, runFrom(next, at)];
    if (length === 0) {
      from = goesOn(next, at, missed);
      length = runFrom(from, at);
      if (length < LEAST_RUN) {
        at++;
        missed++;
        next++;
        continue;
      }
    }
    if (fresh < at) edits.push(textOf(now, fresh, at));
    edits.push([from, length]);
    at += length;
    fresh = at;
    next = from + length;
  }
  if (fresh < count) edits.push(textOf(now, fresh, count));
  return edits;
}

export function edited(old: Lines, edits: Edits): Lines {
  const parts = edits.map((edit): Lines => {
    if (typeof edit === "string") return linesOf(Buffer.from(edit, "latin1"));
    const [from, length] = edit;
    const starts = old.starts.subarray(from, from + length + 1);
    return { bytes: old.bytes.subarray(starts[0], starts.at(-1)), starts };
  });
  const starts = new Uint32Array(parts.reduce((sum, part) => sum + countOf(part), 0) + 1);
  let at = 0;
  let end = 0;
  for (const part of parts) {
    const moved = end - part.starts[0]!;
    for (let line = 0; line < countOf(part); line++) starts[at++] = part.starts[line]! + moved;
    end += part.bytes.length;
  }
  starts[at] = end;
  return { bytes: Buffer.concat(parts.map(({ bytes }) => bytes)), starts };
}

export function linesOf(bytes: Buffer): Lines {
  let count = bytes.length > 0 && bytes.at(-1) !== LINE_END ? 1 : 0;
  for (let at = 0; at < bytes.length; at++) if (bytes[at] === LINE_END) count++;
  const starts = new Uint32Array(count + 1).fill(bytes.length);
  for (let at = 0, line = 1; line < count; at++) if (bytes[at] === LINE_END) starts[line++] = at + 1;
  if (count > 0) starts[0] = 0;
  return { bytes, starts };
}

const countOf = ({ starts }: Lines): number => starts.length - 1;

const textOf = ({ bytes, starts }: Lines, from: number, to: number): string =>
  bytes.toString("latin1", starts[from], starts[to]);

function placesIn(lines: Lines): Map<string, number> {
  const places = new Map<string, number>();
  for (let at = 0; at < countOf(lines); at++) places.set(textOf(lines, at, at + 1), at);
  return places;
}

function isSame(old: Lines, from: number, now: Lines, at: number): boolean {
  const [one, other] = [old.starts[from]!, now.starts[at]!];
  const length = old.starts[from + 1]! - one;
  if (length !== now.starts[at + 1]! - other) return false;
  // From the end: lines that differ mostly begin alike.
  for (let byte = length - 1; byte >= 0; byte--) if (old.bytes[one + byte] !== now.bytes[other + byte]) return false;
  return true;
}
