import { expect, test } from "vitest";
import { isWholeJpeg, isWholePng } from "./picture";

const hex = (text: string) => Uint8Array.from(Buffer.from(text.replaceAll(" ", ""), "hex"));

test("a photo without its end was cut short, also where the small picture in its notes has one", () => {
  const notes = "ffe1 0006 ffd8 ffd9";
  const scan = "ffda 0004 0102 aa ff00 bb";
  const files = [`${scan} ffd9`, `${notes} ${scan} ffd9 0000`, `${notes} ${scan}`, notes, `${notes} ffda`, ""];
  expect(files.map((rest) => isWholeJpeg(hex(`ffd8 ${rest}`)))).toEqual([true, true, false, false, false, false]);
});

test("a PNG without its last piece was cut short", () => {
  const start = "89504e470d0a1a0a 00000002 49444154 aabb 00000000";
  const end = "00000000 49454e44 ae426082";
  expect([`${start} ${end}`, start, `${start} ${end}`.slice(0, -6)].map((file) => isWholePng(hex(file)))).toEqual([
    true,
    false,
    false,
  ]);
});
