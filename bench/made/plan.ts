/** A black and white TIFF of ruled paper, as large as it is long: nothing in it is packed. */
export function madeUpPlan(width: number, height: number): Blob {
  const line = Math.ceil(width / 8);
  const head = 200;
  const file = new Uint8Array(head + line * height);
  const tags = { 256: width, 257: height, 258: 1, 259: 1, 262: 0, 273: head, 277: 1, 278: height, 279: line * height };
  const data = new DataView(file.buffer);
  data.setUint32(0, 0x4d4d002a);
  data.setUint32(4, 8);
  data.setUint16(8, Object.keys(tags).length);
  for (const [place, [tag, value]] of Object.entries(tags).entries()) {
    const at = 10 + 12 * place;
    data.setUint16(at, Number(tag));
    data.setUint16(at + 2, 4); // a whole number
    data.setUint32(at + 4, 1);
    data.setUint32(at + 8, value);
  }
  for (let y = 0; y < height; y += 50) file.fill(255, head + y * line, head + (y + 2) * line);
  return new Blob([file]);
}
