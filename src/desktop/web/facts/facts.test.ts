import { truncate, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { deflateSync } from "node:zlib";
import { expect, test } from "vitest";
import { ownFolder } from "../../own-folder.fixture";
import { facts, fileType, pdfPages } from ".";

const bytes = (text: string) => Buffer.from(text, "latin1");
const pdf = (text: string) => pdfPages(bytes(`%PDF-1.7\n${text}`));
const stream = (text: string, end = "endstream") =>
  `1 0 obj <</Type /ObjStm /N 2>>\r\nstream\r\n${deflateSync(text).toString("latin1")}${end}`;

test.each([
  ["the root's count", "<</Type/Pages/Count 12>> <</Count 5 /Type /Pages>>", 12],
  ["an empty count beside pages", "<</Type/Pages /Count 0>> <</Type /Page>><</Type/Page/Parent 1>><</Type/Page>>", 3],
  ["more than can be", "<</Type/Pages/Count 200000>> <</Type/Page>>", null],
  ["a count of another dictionary", "<</Type/Pages>> <</Count 9>> <</Type/Page>>", 1],
  ["no page tree node", "<</Type/PagesOf /Count 4>>", null],
  ["a compressed tree", stream("<</Type/Pages/Count 7>>"), 7],
  ["a compressed tree cut short", stream("<</Type/Pages/Count 7>>").slice(0, -12).concat("endstream"), 7],
  ["a stream that never ends", stream("<</Type/Pages/Count 7>>", ""), null],
  ["a stream of another type", stream("<</Type/Pages/Count 7>>").replace("ObjStm", "XObjec"), null],
  ["a stream too large", `${stream("\0".repeat(65 * 1024 * 1024))} ${stream("<</Type/Pages/Count 4>>")}`, 4],
])("a PDF with %s", (_, text, pages) => {
  expect(pdf(text)).toBe(pages);
});

test("a file that is made to take hours is read", () => {
  const bomb = stream("\0".repeat(66 * 1024 * 1024));
  for (const part of ["/Type/Pages ", "<<", "<</Type/ObjStm>>stream\n", bomb])
    expect(pdf(part.repeat(4_000_000 / part.length))).toBeNull(); // no test waits so long
});

test.each([
  [`${" ".repeat(12)}%PDF`, "pdf"],
  [`${" ".repeat(20)}%PDF`, "other"],
  ["\x89PNG\r\n", "image"],
  ["\xff\xd8\xff\xe0", "image"],
  ["GIF89a", "image"],
  ["II*\0", "image"],
  ["MM\0*", "image"],
  ["RIFF\0\n\0\0WEBPVP8 ", "image"],
  ["PK\x03\x04", "other"],
  ["", "other"],
])("%j is %s", (start, type) => {
  expect(fileType(bytes(start))).toBe(type);
});

test("white space before a PDF's mark is looked through as far as 1024 bytes", () => {
  const after = (spaces: number) => pdfPages(bytes(`${" ".repeat(spaces)}%PDF /Type/Page`));
  expect([after(20), after(1021)]).toEqual([1, null]);
});

test("a file is read up to 50 MiB", async () => {
  const file = join(await ownFolder(), "large");
  await writeFile(file, "\x89PNG", "latin1");
  await truncate(file, 52_428_800);
  expect(await facts(file)).toMatchObject({
    bytes: 52_428_800,
    sha256: expect.stringMatching(/^[0-9a-f]{64}$/),
    pages: null,
    type: "image",
  });
  await truncate(file, 52_428_801);
  expect(await facts(file)).toEqual({ bytes: 52_428_801, sha256: null, pages: null });
  await truncate(file, 0);
  await expect(facts(`${file}-not`)).rejects.toThrow();
});
