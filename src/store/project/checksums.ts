import { sha256 as digestHere } from "@noble/hashes/sha2.js";

/** SHA-256 as 64 lower-case hexadecimal digits. */
export async function sha256(bytes: Uint8Array): Promise<string> {
  // Pages served over plain http have no `subtle`, and a firm's own server may be one.
  const subtle = globalThis.crypto?.subtle;
  const digest = subtle ? new Uint8Array(await subtle.digest("SHA-256", bytes as BufferSource)) : digestHere(bytes);
  return Array.from(digest, (byte) => byte.toString(16).padStart(2, "0")).join("");
}

/**
 * The CRC-32 of ZIP, sixteen bytes a step: a project is mostly scans, and byte by byte this takes longer than all the
 * rest of packing.
 */
export function crc32(b: Uint8Array): number {
  const t = (tables ??= crcTables());
  let c = -1;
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
