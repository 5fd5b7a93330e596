/** Whether a picture's file has its end: cut short, it still opens, and shows a deed whose lower part is empty. */

const JPEG_END = 0xd9;
const JPEG_SCAN = 0xda;

export function isWholeJpeg(bytes: Uint8Array): boolean {
  // The small picture within the large one's notes has an end of its own: the notes are stepped over.
  let at = 2;
  while (at + 4 <= bytes.length && bytes[at] === 0xff && bytes[at + 1] !== JPEG_SCAN)
    at += bytes[at + 1] === 0xff ? 1 : 2 + bytes[at + 2]! * 256 + bytes[at + 3]!;
  // In the picture itself no such byte follows another, and a camera may write more behind its end.
  for (at = bytes.indexOf(0xff, at); at >= 0; at = bytes.indexOf(0xff, at + 1))
    if (bytes[at + 1] === JPEG_END) return true;
  return false;
}

/** Its pieces each say how long they are, and the last is called IEND. */
export function isWholePng(bytes: Uint8Array): boolean {
  const data = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  for (let at = 8; at + 12 <= bytes.length; at += 12 + data.getUint32(at))
    if (data.getUint32(at + 4) === 0x49454e44) return true;
  return false;
}
