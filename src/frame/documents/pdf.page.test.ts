import { expect, test } from "vitest";
import { onePage } from "../pdf.fixture";
import { CorvanePdfOptions, openPdf } from "./pdf";

test("a PDF opens from its bytes, which stay the caller's", async () => {
  const file = onePage("Thence North");
  const pdf = await openPdf(file);
  const { items } = await (await pdf.getPage(1)).getTextContent();
  expect(items).toMatchObject([{ str: "Thence North" }]);
  expect(file.byteLength).toBeGreaterThan(0);
  await pdf.loadingTask.destroy();
});

test("decoders come from beside the page; one that doesn't exist is named", async () => {
  const files = new CorvanePdfOptions.BinaryDataFactory();
  expect([...(await files.fetch({ filename: "openjpeg.wasm" })).subarray(1, 4)]).toEqual([97, 115, 109]);
  await expect(files.fetch({ filename: "other.wasm" })).rejects.toThrow("Corvane has no built-in copy of other.wasm.");
});
