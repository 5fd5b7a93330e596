/** A file's whole text, as people's programs write it: in UTF-8, in UTF-16, or in Windows' own letters. */
export function textFile(bytes: Uint8Array): { text: string; encoding: string } {
  const read = (encoding: string, fatal = false) => {
    const text = new TextDecoder(encoding, { fatal, ignoreBOM: true }).decode(bytes);
    return { text, encoding };
  };
  const wide = wideOrder(bytes);
  if (wide) return read(wide);
  try {
    return read("utf-8", true);
  } catch {
    return read("windows-1252");
  }
}

/** What a file says, without the mark at its beginning. */
export const fileText = (bytes: ArrayBuffer): string => textFile(new Uint8Array(bytes)).text.replace(/^\uFEFF/, "");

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
