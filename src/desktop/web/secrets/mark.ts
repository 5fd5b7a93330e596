const hex = (word: number): string => (word >>> 0).toString(16).padStart(8, "0");

/**
 * A short keyed hash by which a secret's value is known again without being held. The key is the tab's own, so one value
 * gives another mark in every tab.
 */
export function mark(key: string, value: unknown): string {
  const text = `${key}\0${value}`;
  let one = 0xdeadbeef;
  let two = 0x41c6ce57;
  for (let i = 0; i < text.length; i++) {
    const code = text.charCodeAt(i);
    one = Math.imul(one ^ code, 2654435761);
    two = Math.imul(two ^ code, 1597334677);
  }
  one = Math.imul(one ^ (one >>> 16), 2246822507) ^ Math.imul(two ^ (two >>> 13), 3266489909);
  two = Math.imul(two ^ (two >>> 16), 2246822507) ^ Math.imul(one ^ (one >>> 13), 3266489909);
  return hex(two) + hex(one);
}
