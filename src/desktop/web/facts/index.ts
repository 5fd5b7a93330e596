import { Worker } from "node:worker_threads";
import type { FileFacts } from "../types";

export { fileType } from "./file-type";
export { pdfPages } from "./pdf-pages";

/** Bundled before the build by scripts/page-scripts.mjs. */
const BUILT = import.meta.glob<string>("./generated/worker.js", { eager: true, query: "?raw", import: "default" });

/** A saved file's facts, worked out beside the app's main thread: the file may be large, and made to take long. */
export const facts = (file: string): Promise<FileFacts> =>
  new Promise((resolve, reject) => {
    const worker = new Worker(BUILT["./generated/worker.js"]!, { eval: true, workerData: file });
    worker.once("message", resolve);
    worker.once("error", reject);
    worker.once("exit", () => reject(new Error(`${file} can't be read`))); // after an answer this says nothing
  });
