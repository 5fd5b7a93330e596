const hex = (word: number): string => (word >>> 0).toString(16).padStart(8, "0");

/**
 * A short keyed hash by which a secret's value is known again without being held. The key is the running app's own, so
 * a mark tells nothing to anybody else.
 */
export const mark = (key: string, value: unknown): string => marker(key)(String(value));

/** The same for many values: the key is read once. */
export function marker(key: string): (value: string) => string {
  const [first, second] = read(`${key}\0`, 0xdeadbeef, 0x41c6ce57);
  return (value) => {
    let [one, two] = read(value, first, second);
    one = Math.imul(one ^ (one >>> 16), 2246822507) ^ Math.imul(two ^ (two >>> 13), 3266489909);
    two = Math.imul(two ^ (two >>> 16), 2246822507) ^ Math.imul(one ^ (one >>> 13), 3266489909);
    return hex(two) + hex(one);
  };
}

function read(text: string, one: number, two: number): [number, number] {
  for (let i = 0; i < text.length; i++) {
    const code = text.charCodeAt(i);
    one = Math.imul(one ^ code, 2654435761);
    two = Math.imul(two ^ code, 1597334677);
  }
  return [one, two];
}

/** A value as it is known again however it is written: in capitals or not, with or without its spaces and signs. */
export const lettersOf = (value: string): string => value.toLowerCase().replace(/[^\p{L}\p{N}]+/gu, "");

/** What a hidden field is marked as: its value may be a word that is harmless elsewhere. */
export const carriedAs = (name: string, value: string): string => `${name}\0${value}`;
