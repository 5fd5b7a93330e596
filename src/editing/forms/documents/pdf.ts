/** Reads a PDF's bytes where they lie: a scan of some hundred megabytes is too long for one text. */

/** The end mark stands within the last bytes of a whole file. */
const END = 2048;
const WHITE = new Set([0, 9, 10, 12, 13, 32]);

export const isWhole = (bytes: Uint8Array): boolean => holds(bytes.subarray(-END), "%%EOF");

/**
 * Its pages as the file names them. Nothing where some may lie in compressed streams: a count too low would keep words
 * from being marked on the last pages.
 */
export function pageCount(bytes: Uint8Array): number | undefined {
  if (holds(bytes, "/ObjStm")) return undefined;
  let count = 0;
  for (let at of placesOf("/Type", bytes)) {
    at += "/Type".length;
    while (WHITE.has(bytes[at]!)) at++;
    const next = bytes[at + "/Page".length] ?? 0;
    if (isAt(at, "/Page", bytes) && !/\w/.test(String.fromCharCode(next))) count++; // "/Pages" is their list
  }
  return count || undefined;
}

const holds = (bytes: Uint8Array, text: string) => !placesOf(text, bytes).next().done;

function* placesOf(text: string, bytes: Uint8Array): Generator<number, undefined> {
  const first = text.charCodeAt(0);
  for (let at = bytes.indexOf(first); at >= 0; at = bytes.indexOf(first, at + 1)) if (isAt(at, text, bytes)) yield at;
}

function isAt(place: number, text: string, bytes: Uint8Array): boolean {
  for (let at = 0; at < text.length; at++) if (bytes[place + at] !== text.charCodeAt(at)) return false;
  return true;
}
