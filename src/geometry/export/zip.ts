import { utf8 } from "./shared";
import type { ZipFile } from "./types";

/** A ZIP of uncompressed files, for callers that bring no archive writer of their own. */
export function zipStored(files: readonly ZipFile[], now = new Date()): Uint8Array {
  const records: Uint8Array[] = [];
  const directory: Uint8Array[] = [];
  let offset = 0;
  for (const { name, data } of files) {
    const nameBytes = utf8(name);
    const common = new DataView(new ArrayBuffer(26)); // what a file's record and its directory entry share
    common.setUint16(0, 20, true); // version needed
    common.setUint16(2, 0x0800, true); // the name is UTF-8
    common.setUint16(6, (now.getHours() << 11) | (now.getMinutes() << 5) | (now.getSeconds() >> 1), true);
    common.setUint16(8, ((now.getFullYear() - 1980) << 9) | ((now.getMonth() + 1) << 5) | now.getDate(), true);
    common.setUint32(10, crc32(data), true);
    common.setUint32(14, data.length, true);
    common.setUint32(18, data.length, true);
    common.setUint16(22, nameBytes.length, true);
    const shared = new Uint8Array(common.buffer);

    records.push(signature(0x04034b50), shared, nameBytes, data);
    directory.push(signature(0x02014b50), Uint8Array.of(20, 0), shared, entryEnd(offset), nameBytes);
    offset += 30 + nameBytes.length + data.length;
  }
  return joined([...records, ...directory, endRecord(files.length, sizeOf(directory), offset)]);
}

const uint32 = (value: number) => {
  const view = new DataView(new ArrayBuffer(4));
  view.setUint32(0, value, true);
  return new Uint8Array(view.buffer);
};

const signature = uint32;

/** No comment, disk 0, no attributes, then where the file's record starts. */
const entryEnd = (offset: number) => joined([new Uint8Array(10), uint32(offset)]);

function endRecord(count: number, directoryBytes: number, directoryOffset: number): Uint8Array {
  const end = new DataView(new ArrayBuffer(22));
  end.setUint32(0, 0x06054b50, true);
  end.setUint16(8, count, true);
  end.setUint16(10, count, true);
  end.setUint32(12, directoryBytes, true);
  end.setUint32(16, directoryOffset, true);
  return new Uint8Array(end.buffer);
}

const sizeOf = (parts: readonly Uint8Array[]) => parts.reduce((sum, part) => sum + part.length, 0);

function joined(parts: readonly Uint8Array[]): Uint8Array {
  const all = new Uint8Array(sizeOf(parts));
  let at = 0;
  for (const part of parts) {
    all.set(part, at);
    at += part.length;
  }
  return all;
}

function crc32(data: Uint8Array): number {
  let crc = ~0;
  for (const byte of data) {
    crc ^= byte;
    for (let bit = 0; bit < 8; bit++) crc = (crc >>> 1) ^ (crc & 1 ? 0xedb88320 : 0);
  }
  return ~crc >>> 0;
}
