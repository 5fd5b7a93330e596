import { extensionOf, fileKey, folderOf, joinPath } from "../../base";
import type { FileInfo } from "../types";
import { writableMapAt } from "./documents";
import { newestFirst, Refusal, type StoredFile } from "./files";
import { inOutbox, isBelow, isHidden, isLayerFile, LIBRARY, names, OUTBOX, safeName } from "./paths";
import { bodyOf, type Place, type Request, textOf } from "./place";

export async function readFile({ files }: Place, { query }: Request): Promise<StoredFile> {
  const file = await files.find(joinPath("/", query.get("path") ?? ""));
  if (!file) throw new Refusal(404, "No such file.");
  return file;
}

export async function writeFile({ files }: Place, { query, body }: Request) {
  const sent = query.get("path") ?? "";
  if (/[\0-\x1f\x7f]/.test(sent)) throw new Refusal(400, "A file name can't contain control characters.");
  checkLength(sent);
  const path = joinPath("/", sent);
  if (!isBelow(OUTBOX, path)) throw new Refusal(403, "Files can only be written inside the outbox folder.");
  if (isHidden(path)) throw new Refusal(403, "Files can't be written into hidden folders.");
  const bytes = typeof body === "string" || body === undefined || body === null ? new Blob([body ?? ""]) : body;
  if (!(bytes instanceof Blob)) throw new Refusal(400, "The body must be the file's bytes.");
  // A document in the library is named by its content, so what stands there is the same document already.
  const asked = query.get("beside");
  const beside = asked ? joinPath("/", asked) : undefined;
  const saved = await files.write(path, bytes, isBelow(LIBRARY, path) ? "nothing" : "anything", { beside });
  return saved ? { ok: true, path, mtime: saved.modified } : { ok: true, path, existed: true };
}

function checkLength(path: string): void {
  const tooLong = path.split("/").some((part) => new TextEncoder().encode(part).length > 255);
  if (tooLong) throw new Refusal(400, "That file name is too long.");
}

export async function listFiles({ files }: Place, { query }: Request) {
  const asked = query.get("dir");
  if (!asked) {
    const all = (await files.under(OUTBOX)).sort(newestFirst);
    return { files: await Promise.all(all.map((file) => files.link(file))) };
  }
  const dir = joinPath(OUTBOX, asked);
  if (!inOutbox(dir)) throw new Refusal(403, "That folder is outside the shared folders.");
  const listed = (await files.under(dir)).map(({ path, name, size, modified, mime }) => {
    return { path, name, size, modified, mime };
  });
  return { files: listed };
}

export async function resolveFiles({ files }: Place, request: Request) {
  const { paths } = bodyOf(request);
  if (!Array.isArray(paths)) throw new Refusal(400, "paths must be a list");
  const asked = paths.slice(0, 200).map((path) => textOf(path, "path"));
  const found = asked.map(async (path): Promise<[string, FileInfo | null]> => {
    const file = await files.find(joinPath("/", path));
    return [path, file && (await files.link(file))];
  });
  return { files: Object.fromEntries(await Promise.all(found)) };
}

/** Keeps a dropped file beside its map, under a name of its own. */
export async function uploadLayer(place: Place, { query, body }: Request) {
  const map = await writableMapAt(place, query);
  const name = safeName(query.get("name") || "file");
  checkLength(name);
  if (!isLayerFile(name)) {
    throw new Refusal(400, "DeedMap layers can be .descdraw, PDF, PNG, JPEG, GIF, WebP, TIFF or DXF files.");
  }
  const bytes = typeof body === "string" ? new Blob([body]) : body;
  if (!(bytes instanceof Blob) || bytes.size === 0) throw new Refusal(400, "empty upload");
  const extension = extensionOf(name);
  const base = name.slice(0, -extension.length - 1);
  const folder = folderOf(map.path);
  // "Sheet.png" and "sheet.png" are one file on a Mac and on Windows, where the project may go.
  const taken = new Set((await place.files.paths(folder)).map(fileKey));
  for (const src of names(base, name.slice(base.length), `.${extension}`)) {
    const path = `${folder}/${src}`;
    if (taken.has(fileKey(path))) continue;
    const saved = await place.files.write(path, bytes, "nothing", { beside: map.path });
    if (saved) return { src, file: await place.files.link(saved) };
  }
}
