/** 32-bit FNV-1a over a text's UTF-16 units, as 8 hexadecimal digits: short keys, no secrets. */
export function fnv1a(text: string): string {
  let hash = 0x811c9dc5;
  for (let at = 0; at < text.length; at++) hash = Math.imul(hash ^ text.charCodeAt(at), 0x01000193);
  return (hash >>> 0).toString(16).padStart(8, "0");
}

/**
 * SHA-256 of a text's UTF-8 bytes, in lower-case hexadecimal. The platform's own answers only later, by a promise, and a
 * library's costs the page's start four times as much.
 */
export function sha256Hex(text: string): string {
  const bytes = new TextEncoder().encode(text);
  const padded = new DataView(new ArrayBuffer((((bytes.length + 8) >> 6) + 1) << 6));
  new Uint8Array(padded.buffer).set(bytes);
  padded.setUint8(bytes.length, 0x80);
  padded.setBigUint64(padded.byteLength - 8, BigInt(bytes.length * 8));
  const [start, rounds] = (constants ??= [
    primes(8).map((prime) => rootOf(prime, 2n)),
    primes(64).map((prime) => rootOf(prime, 3n)),
  ]);
  let state = start;
  for (let block = 0; block < padded.byteLength; block += 64) state = mixed(state, padded, block, rounds);
  return state.map((word) => (word >>> 0).toString(16).padStart(8, "0")).join("");
}

let constants: [start: number[], rounds: number[]] | undefined;

function mixed(state: number[], bytes: DataView, block: number, rounds: readonly number[]): number[] {
  const turned = (word: number, by: number) => (word >>> by) | (word << (32 - by));
  const words: number[] = [];
  let [a, b, c, d, e, f, g, h] = state as [number, number, number, number, number, number, number, number];
  for (let at = 0; at < 64; at++) {
    const [near, far] = [words[at - 2]!, words[at - 15]!];
    words[at] =
      at < 16
        ? bytes.getInt32(block + at * 4)
        : ((turned(near, 17) ^ turned(near, 19) ^ (near >>> 10)) +
            words[at - 7]! +
            (turned(far, 7) ^ turned(far, 18) ^ (far >>> 3)) +
            words[at - 16]!) |
          0;
    const one = h + (turned(e, 6) ^ turned(e, 11) ^ turned(e, 25)) + ((e & f) ^ (~e & g)) + rounds[at]! + words[at]!;
    const two = (turned(a, 2) ^ turned(a, 13) ^ turned(a, 22)) + ((a & b) ^ (a & c) ^ (b & c));
    [a, b, c, d, e, f, g, h] = [(one + two) | 0, a, b, c, (d + one) | 0, e, f, g];
  }
  return [a, b, c, d, e, f, g, h].map((word, at) => (word + state[at]!) | 0);
}

function primes(count: number): number[] {
  const found: number[] = [];
  for (let one = 2; found.length < count; one++) if (found.every((prime) => one % prime)) found.push(one);
  return found;
}

/** The first 32 bits behind the point of a prime's square or cube root: no numbers to copy wrongly. */
function rootOf(prime: number, power: bigint): number {
  const scaled = BigInt(prime) << (32n * power);
  let root = 0n;
  for (let bit = 1n << 36n; bit > 0n; bit >>= 1n) if ((root + bit) ** power <= scaled) root += bit;
  return Number(root & 0xffffffffn);
}
