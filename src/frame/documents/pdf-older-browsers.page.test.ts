import { expect, test } from "vitest";
import { onePage } from "../pdf.fixture";
import { openPdf } from "./pdf";

/** What the renderer would like to use. Safari can't walk through a stream, and no browser of 2024 knows the others. */
const NEW = [
  [ReadableStream.prototype, Symbol.asyncIterator],
  [Map.prototype, "getOrInsertComputed"],
  [Uint8Array.prototype, "toHex"],
  [Promise, "try"],
  [JSON, "rawJSON"],
] as const;

test("a page is read and drawn also in an older browser, which is as quick to save as before", async () => {
  const { stringify } = JSON;
  for (const [owner, name] of NEW) Reflect.deleteProperty(owner, name);
  const pdf = await openPdf(onePage("Thence North"));
  const page = await pdf.getPage(1);
  expect((await page.getTextContent()).items).toMatchObject([{ str: "Thence North" }]);
  const canvas = document.createElement("canvas");
  await page.render({ canvas, viewport: page.getViewport({ scale: 1 }) }).promise;
  expect(JSON.stringify).toBe(stringify); // the renderer's own takes twenty times as long
  await pdf.loadingTask.destroy();
});
