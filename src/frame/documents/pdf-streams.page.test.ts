import { expect, test } from "vitest";
import { onePage } from "../pdf.fixture";
import { openPdf } from "./pdf";

test("a page's words are read also where a stream can't be walked through, as in Safari", async () => {
  Reflect.deleteProperty(ReadableStream.prototype, Symbol.asyncIterator);
  const pdf = await openPdf(onePage("Thence North"));
  const { items } = await (await pdf.getPage(1)).getTextContent();
  expect(items).toMatchObject([{ str: "Thence North" }]);
  await pdf.loadingTask.destroy();
});
