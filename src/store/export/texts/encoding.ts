/** A text as its file held it: whoever reads the file by its old encoding still can. */
export function bytesIn(encoding: string, text: string): Uint8Array {
  if (encoding === "utf-8") return new TextEncoder().encode(text);
  if (encoding === "windows-1252") {
    // Scrubbing only takes letters away or adds plain ones, so each has its byte.
    const letters = new TextDecoder(encoding).decode(Uint8Array.from({ length: 256 }, (_, byte) => byte));
    const byteOf = new Map(Array.from(letters, (letter, byte) => [letter, byte]));
    return Uint8Array.from(text, (letter) => byteOf.get(letter) ?? 0x3f);
  }
  const view = new DataView(new ArrayBuffer(text.length * 2));
  for (let at = 0; at < text.length; at++) view.setUint16(at * 2, text.charCodeAt(at), encoding === "utf-16le");
  return new Uint8Array(view.buffer);
}
