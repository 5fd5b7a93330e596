/**
 * A short keyed hash by which a secret's value is known again without being held. The key is the running app's own, so
 * a mark tells nothing to anybody else.
 */
export const mark = (key: string, value: unknown): string => marker(key).mark(String(value));

export interface Marker {
  mark(value: string): string;
  /** Whether a piece of so many letters, anywhere in the text, has one of the marks. */
  finds(text: string, letters: number, marks: ReadonlySet<string>): boolean;
}

const ONE = 2654435761;
const TWO = 1597334677;

/** The same for many values: the key is read once. */
export function marker(key: string): Marker {
  const begun = `${key}\0`;
  const first = read(begun, 0, begun.length, 0xdeadbeef, ONE);
  const second = read(begun, 0, begun.length, 0x41c6ce57, TWO);
  const markOf = (value: string): string => {
    const one = read(value, 0, value.length, first, ONE);
    const two = read(value, 0, value.length, second, TWO);
    const low = lowOf(one, two);
    return hex(Math.imul(two ^ (two >>> 16), 2246822507) ^ Math.imul(low ^ (low >>> 13), 3266489909)) + hex(low);
  };
  return {
    mark: markOf,
    finds(text, letters, marks) {
      // A text has many pieces, and writing out the mark of each takes long: half of it tells nearly all of them apart.
      const lows = new Set([...marks].map((mark) => Number.parseInt(mark.slice(8), 16) | 0));
      for (let at = 0; at + letters <= text.length; at++) {
        const low = lowOf(read(text, at, at + letters, first, ONE), read(text, at, at + letters, second, TWO));
        if (lows.has(low) && marks.has(markOf(text.slice(at, at + letters)))) return true;
      }
      return false;
    },
  };
}

function read(text: string, from: number, to: number, hash: number, by: number): number {
  for (let at = from; at < to; at++) hash = Math.imul(hash ^ text.charCodeAt(at), by);
  return hash;
}

const lowOf = (one: number, two: number): number =>
  Math.imul(one ^ (one >>> 16), 2246822507) ^ Math.imul(two ^ (two >>> 13), 3266489909);

const hex = (word: number): string => (word >>> 0).toString(16).padStart(8, "0");

/** A value as it is known again however it is written: in capitals or not, with or without its spaces and signs. */
export const lettersOf = (value: string): string => value.toLowerCase().replace(/[^\p{L}\p{N}]+/gu, "");
