import { createHash } from "node:crypto";
import { readFile, stat } from "node:fs/promises";
import { MAX_DOC } from "../limits";
import type { FileFacts } from "../types";
import { fileType } from "./file-type";
import { pdfPages } from "./pdf-pages";

/** What a saved file is. Takes its time, with a large one. */
export async function readFacts(file: string): Promise<FileFacts> {
  const found = await stat(file);
  if (!found.isFile() || found.size > MAX_DOC) return { bytes: found.size, sha256: null, pages: null };
  const bytes = await readFile(file);
  const sha256 = createHash("sha256").update(bytes).digest("hex");
  return { sha256, pages: pdfPages(bytes), bytes: bytes.length, type: fileType(bytes) };
}
