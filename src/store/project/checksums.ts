import { sha256 as digestHere } from "@noble/hashes/sha2.js";
import { bytesOf } from "./json";

/** SHA-256 as 64 lower-case hexadecimal digits. */
export async function sha256(bytes: Uint8Array): Promise<string> {
  // Pages served over plain http have no `subtle`, and a firm's own server may be one.
  const subtle = globalThis.crypto?.subtle;
  const digest = subtle ? new Uint8Array(await subtle.digest("SHA-256", bytes as BufferSource)) : digestHere(bytes);
  return digitsOf(digest);
}

const digitsOf = (digest: Uint8Array): string =>
  Array.from(digest, (byte) => byte.toString(16).padStart(2, "0")).join("");

/** The platform fingerprints no file in pieces, and faster than this page: of the largest alone it gets none. */
export const AT_ONCE = 2 ** 26;
const PIECE = 2 ** 22;

export interface Checked {
  crc: number;
  sha256: string;
}

/** Both checksums of a file, which is never whole in memory where it is large. */
export async function checked(file: Uint8Array | Blob): Promise<Checked> {
  if (file instanceof Uint8Array || (file.size <= AT_ONCE && globalThis.crypto?.subtle)) {
    const bytes = await bytesOf(file);
    const digits = sha256(bytes); // worked out beside this thread
    return { crc: crc32(bytes), sha256: await digits };
  }
  const digest = digestHere.create();
  let crc = 0;
  for (let at = 0; at < file.size; at += PIECE) {
    const bytes = await bytesOf(file.slice(at, at + PIECE));
    crc = crc32(bytes, crc);
    digest.update(bytes);
  }
  return { crc, sha256: digitsOf(digest.digest()) };
}

/**
 * The CRC-32 of ZIP, sixteen bytes a step: a project is mostly scans, and byte by byte this takes longer than all the
 * rest of packing. `before` is that of the bytes that these follow.
 */
export function crc32(b: Uint8Array, before = 0): number {
  const t = (tables ??= crcTables());
  let c = ~before;
  let i = 0;
  for (const last = b.length - 16; i <= last; i += 16) {
    c =
      t[0xf00 + ((c ^ b[i]!) & 255)]! ^
      t[0xe00 + (((c >>> 8) ^ b[i + 1]!) & 255)]! ^
      t[0xd00 + (((c >>> 16) ^ b[i + 2]!) & 255)]! ^
      t[0xc00 + ((c >>> 24) ^ b[i + 3]!)]! ^
      t[0xb00 + b[i + 4]!]! ^
      t[0xa00 + b[i + 5]!]! ^
      t[0x900 + b[i + 6]!]! ^
      t[0x800 + b[i + 7]!]! ^
      t[0x700 + b[i + 8]!]! ^
      t[0x600 + b[i + 9]!]! ^
      t[0x500 + b[i + 10]!]! ^
      t[0x400 + b[i + 11]!]! ^
      t[0x300 + b[i + 12]!]! ^
      t[0x200 + b[i + 13]!]! ^
      t[0x100 + b[i + 14]!]! ^
      t[b[i + 15]!]!;
  }
  for (; i < b.length; i++) c = (c >>> 8) ^ t[(c ^ b[i]!) & 255]!;
  return ~c >>> 0;
}

let tables: Int32Array | undefined;

/** Table k, 256 entries from k × 256, tells what a byte does to the checksum when k more bytes follow it. */
function crcTables(): Int32Array {
  const t = new Int32Array(16 * 256);
  for (let n = 0; n < 256; n++) {
    let c = n;
    for (let bit = 0; bit < 8; bit++) c = c & 1 ? (c >>> 1) ^ 0xedb88320 : c >>> 1;
    t[n] = c;
  }
  for (let n = 256; n < t.length; n++) t[n] = (t[n - 256]! >>> 8) ^ t[t[n - 256]! & 255]!;
  return t;
}
