const CLEAR = 256;
const END = 257;
const MOST_CODES = 4096;
const MOST_BITS = 12;

/**
 * Unpacks a strip of a TIFF packed with LZW, and rests after every few thousand codes: a large plan can be one strip, which
 * takes a second. A code without a meaning, and a strip that breaks off, are errors.
 */
export function* unpackLzw(packed: Uint8Array, into: Uint8Array): Iterable<void> {
  // A code stands for bytes that were unpacked before: from where, and how many.
  const starts = new Int32Array(MOST_CODES);
  const lengths = new Int32Array(MOST_CODES);
  let codes = END + 1;
  let bits = 9;
  let bit = 0;
  let at = 0;
  /** How many bytes the code before stood for; none after a new start. */
  let before = 0;

  while (at < into.length) {
    const byte = bit >> 3;
    const three = (packed[byte]! << 16) | ((packed[byte + 1] ?? 0) << 8) | (packed[byte + 2] ?? 0);
    const code = (three >> (24 - bits - (bit & 7))) & ((1 << bits) - 1);
    bit += bits;
    if (bit > packed.length * 8) throw new Error("The strip breaks off");
    if (code === END) return;
    if (code === CLEAR) {
      codes = END + 1;
      bits = 9;
      before = 0;
      yield;
      continue;
    }
    // Each code makes a new one: the bytes before and the first that follows them, which this code is about to bring.
    if (before && codes < MOST_CODES) {
      starts[codes] = at - before;
      lengths[codes] = before + 1;
      codes++;
      if (codes + 1 === 1 << bits && bits < MOST_BITS) bits++;
    }
    if (code >= codes) throw new Error(`No LZW code at bit ${bit}`);
    if (code < CLEAR) into[at] = code;
    before = code < CLEAR ? 1 : lengths[code]!;
    // One by one: the newest code can reach into the bytes it brings.
    if (code > END) for (let i = 0, from = starts[code]!; i < before; i++) into[at + i] = into[from + i]!;
    at += before;
  }
}
