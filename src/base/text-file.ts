/** Text files as people's programs write them: in UTF-8, in UTF-16, or in Windows' own letters. */

export interface TextFile {
  /** Every character of it, a mark at its beginning too. */
  text: string;
  /** A text as the file would hold it: whoever reads the file by its old encoding still can. */
  bytesOf(text: string): Uint8Array;
}

export function textFile(bytes: Uint8Array): TextFile {
  const wide = wideOrder(bytes);
  if (wide) return { text: decoded(bytes, wide), bytesOf: (text) => wideBytes(text, wide === "utf-16le") };
  try {
    return { text: decoded(bytes, "utf-8"), bytesOf: (text) => new TextEncoder().encode(text) };
  } catch {
    return { text: decoded(bytes, "windows-1252"), bytesOf: windowsBytes };
  }
}

/** What a file says, without the mark at its beginning. */
export const fileText = (bytes: ArrayBuffer): string => textFile(new Uint8Array(bytes)).text.replace(/^\uFEFF/, "");

const decoded = (bytes: Uint8Array, encoding: string): string =>
  new TextDecoder(encoding, { fatal: encoding === "utf-8", ignoreBOM: true }).decode(bytes);

/** By the mark at the beginning; without one, by every other byte of plain letters being zero. */
function wideOrder(bytes: Uint8Array): "utf-16le" | "utf-16be" | null {
  const [first, second] = bytes;
  if (first === 0xff && second === 0xfe) return "utf-16le";
  if (first === 0xfe && second === 0xff) return "utf-16be";
  const head = bytes.subarray(0, 512);
  const zeros = [0, 0];
  for (const [at, byte] of head.entries()) if (byte === 0) zeros[at % 2]!++;
  const [even, odd] = zeros as [number, number];
  if (Math.max(even, odd) <= head.length / 4 || Math.min(even, odd) > 0) return null;
  return odd > 0 ? "utf-16le" : "utf-16be";
}

function wideBytes(text: string, isLittle: boolean): Uint8Array {
  const view = new DataView(new ArrayBuffer(text.length * 2));
  for (let at = 0; at < text.length; at++) view.setUint16(at * 2, text.charCodeAt(at), isLittle);
  return new Uint8Array(view.buffer);
}

export const windowsLetters = (): string =>
  decoded(
    Uint8Array.from({ length: 256 }, (_, byte) => byte),
    "windows-1252",
  );

/** Scrubbing only takes letters away or adds plain ones, so each has its byte. */
function windowsBytes(text: string): Uint8Array {
  const byteOf = new Map(Array.from(windowsLetters(), (letter, byte) => [letter, byte]));
  return Uint8Array.from(text, (letter) => byteOf.get(letter) ?? 0x3f);
}
