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

test.each([
  ["is protected by a password", "/Filter /Standard /V 1 /R 2 /P -4 /O <00> /U <00>"],
  ["is damaged, or isn't a PDF", null],
])("a file that %s says so in our words", async (words, lock) => {
  const file = new TextDecoder().decode(onePage("Thence North"));
  const changed = lock ? file.replace("/Root", `/ID [<00> <00>] /Encrypt << ${lock} >> /Root`) : "Thence North";
  await expect(openPdf(new TextEncoder().encode(changed))).rejects.toThrow(words);
});
