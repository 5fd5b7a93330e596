import { expect, test } from "vitest";
import { isWhole, pageCount } from "./pdf";

const bytes = (text: string) => new TextEncoder().encode(text);

test.each([
  ["/Type /Pages /Count 2 /Type\n/Page /Type/Page>>", 2],
  ["/Type /Page /Type /ObjStm", undefined], // the other pages lie in the stream
  ["/Type /Catalog", undefined],
])("%j has %s pages", (text, pages) => {
  expect(pageCount(bytes(text))).toBe(pages);
});

test("a file without its end was cut short", () => {
  expect([isWhole(bytes("%PDF-1.4 %%EOF\n")), isWhole(bytes(`%%EOF${" ".repeat(2048)}`))]).toEqual([true, false]);
});
