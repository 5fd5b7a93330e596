/** Documents made for the tests, as registries and scanners make them. */

export interface PageMade {
  width?: number;
  height?: number;
  /** How the page is turned to be read: a landscape scan often lies on its side in the file. */
  rotate?: 0 | 90 | 180 | 270;
  words: WordsMade[];
}

export type WordsMade = [text: string, x: number, y: number, look?: { size?: number; angle?: number }];

/** A PDF of these pages. The renderer finds its objects without a table of places. */
export function pdfOf(...pages: PageMade[]): Uint8Array<ArrayBuffer> {
  const kids = pages.map((_, place) => `${4 + 2 * place} 0 R`).join(" ");
  const objects = [
    "<< /Type /Catalog /Pages 2 0 R >>",
    `<< /Type /Pages /Kids [${kids}] /Count ${pages.length} >>`,
    "<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding >>",
    ...pages.flatMap(({ width = 612, height = 792, rotate = 0, words }, place) => {
      const content = words.map(lineOf).join("\n");
      const resources = "/Resources << /Font << /F 3 0 R >> >>";
      return [
        `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 ${width} ${height}] /Rotate ${rotate} /Contents ${5 + 2 * place} 0 R ${resources} >>`,
        `<< /Length ${content.length} >>\nstream\n${content}\nendstream`,
      ];
    }),
  ];
  const body = objects.map((object, place) => `${place + 1} 0 obj\n${object}\nendobj\n`).join("");
  const text = `%PDF-1.4\n${body}trailer << /Root 1 0 R >>\n%%EOF`;
  return Uint8Array.from(text, (char) => char.charCodeAt(0));
}

function lineOf([text, x, y, { size = 12, angle = 0 } = {}]: WordsMade): string {
  const turn = (angle * Math.PI) / 180;
  const [cos, sin] = [Math.cos(turn).toFixed(6), Math.sin(turn).toFixed(6)];
  const escaped = text.replace(/[\\()]/g, "\\$&");
  return `BT /F ${size} Tf ${cos} ${sin} ${-Number(sin)} ${cos} ${x} ${y} Tm (${escaped}) Tj ET`;
}

/** A TIFF of grey pages, each with these sides. Only those that say so bring pixels, all of them mid-grey. */
export function tiffOf(...pages: { width: number; height: number; empty?: boolean }[]): Uint8Array<ArrayBuffer> {
  const tags = 9;
  const size = 2 + 12 * tags + 4;
  const pixels = pages.reduce((sum, { width, height, empty }) => sum + (empty ? 0 : width * height), 0);
  const file = new DataView(new ArrayBuffer(8 + size * pages.length + pixels));
  file.setUint32(0, 0x49492a00);
  file.setUint32(4, 8, true);
  let data = 8 + size * pages.length;
  for (const [place, { width, height, empty }] of pages.entries()) {
    const at = 8 + size * place;
    const count = empty ? 0 : width * height;
    const values = { 256: width, 257: height, 258: 8, 259: 1, 262: 1, 273: data, 277: 1, 278: height, 279: count };
    file.setUint16(at, tags, true);
    for (const [i, [tag, value]] of Object.entries(values).entries()) {
      file.setUint16(at + 2 + 12 * i, Number(tag), true);
      file.setUint16(at + 4 + 12 * i, 4, true);
      file.setUint32(at + 6 + 12 * i, 1, true);
      file.setUint32(at + 10 + 12 * i, value, true);
    }
    file.setUint32(at + size - 4, place < pages.length - 1 ? at + size : 0, true);
    new Uint8Array(file.buffer, data, count).fill(128);
    data += count;
  }
  return new Uint8Array(file.buffer);
}
