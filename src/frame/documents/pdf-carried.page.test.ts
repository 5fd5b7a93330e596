import rendererCode from "pdfjs-dist/legacy/build/pdf.min.mjs?raw";
import workerCode from "pdfjs-dist/legacy/build/pdf.worker.min.mjs?raw";
import { beforeAll, expect, test } from "vitest";
import { h } from "../../base";
import { onePage } from "../pdf.fixture";
import { CorvanePdf, CorvanePdfOptions, openPdf } from "./pdf";

const base64 = (text: string) =>
  btoa(Array.from(new TextEncoder().encode(text), (byte) => String.fromCharCode(byte)).join(""));
const carry = (id: string, text: string) =>
  document.body.append(h("script", { type: "text/plain", id, text: base64(text) }));

beforeAll(() => {
  carry("asset-pdf", rendererCode);
  carry("asset-pdf-worker", workerCode);
  carry("asset-wasm-qcms_bg_wasm", "wasm");
});

test("the single-file copy draws PDFs with the renderer it carries", async () => {
  expect(CorvanePdf()).toBe(CorvanePdf());
  const pdf = await openPdf(onePage("Thence North"));
  const page = await pdf.getPage(1);
  const canvas = h("canvas", { width: 200, height: 200 });
  await page.render({ canvas, viewport: page.getViewport({ scale: 1 }) }).promise;
  const { data } = canvas.getContext("2d")!.getImageData(20, 85, 80, 20);
  expect(data.some((value, place) => place % 4 === 0 && value < 100)).toBe(true);
  await pdf.loadingTask.destroy();
});

test("whoever asks for the renderer opens PDFs with it alone", async () => {
  const opening = (await CorvanePdf()).getDocument({ data: onePage("Thence North"), ...CorvanePdfOptions });
  expect((await opening.promise).numPages).toBe(1);
  await opening.destroy();
});

test("its decoders are asked for by file name", async () => {
  const files = new CorvanePdfOptions.BinaryDataFactory();
  expect(new TextDecoder().decode(await files.fetch({ filename: "qcms_bg.wasm" }))).toBe("wasm");
  await expect(files.fetch({ filename: "jbig2.wasm" })).rejects.toThrow("Corvane has no built-in copy of jbig2.wasm.");
});
