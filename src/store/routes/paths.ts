import { extensionOf, folderOf } from "../../base";
/** The folders of every Corvane store, in the page and on a server alike. */
export const OUTBOX = "/outbox";
export const PROJECTS = "/outbox/deedmaps";
export const LIBRARY = "/outbox/library";
/** Where a project file keeps its own records, directly inside the project's folder. */
export const PROJECT_RECORDS = ".corvane";

export const isBelow = (folder: string, path: string): boolean => path.startsWith(`${folder}/`);
export const inOutbox = (path: string): boolean => path === OUTBOX || isBelow(OUTBOX, path);
export const isProjectFolder = (path: string): boolean => isBelow(PROJECTS, path) && folderOf(path) === PROJECTS;

/** The folder of the project that a file lies in, or "" for any other file. */
export function projectOf(path: string): string {
  return isBelow(PROJECTS, path) ? path.split("/", 4).join("/") : "";
}

/** A name or folder that begins with "." is nobody's to write, but for a project's own records. */
export function isHidden(path: string): boolean {
  const parts = path.split("/");
  return parts.some((part, i) => {
    if (!part.startsWith(".")) return false;
    const isRecords = part === PROJECT_RECORDS && i < parts.length - 1;
    return !(isRecords && isProjectFolder(parts.slice(0, i).join("/")));
  });
}

/** What the page shows, by a name's end: nothing that a browser would run. */
export const SHOWN_TYPES: Readonly<Record<string, string>> = {
  pdf: "application/pdf",
  tif: "image/tiff",
  tiff: "image/tiff",
  png: "image/png",
  jpg: "image/jpeg",
  jpeg: "image/jpeg",
  gif: "image/gif",
  webp: "image/webp",
};
const MEDIA_TYPES: ReadonlyMap<string, string> = new Map([
  ...Object.entries(SHOWN_TYPES),
  ["deedmap", "application/vnd.corvane.deedmap+json"],
  ["chain", "application/vnd.corvane.chain+json"],
  ["descdraw", "application/json"],
  ["dxf", "image/vnd.dxf"],
  ["dwg", "image/vnd.dwg"],
]);

export const mediaType = (path: string, otherwise = ""): string =>
  MEDIA_TYPES.get(extensionOf(path)) || otherwise || "application/octet-stream";

export function isLayerFile(path: string): boolean {
  const extension = extensionOf(path);
  return MEDIA_TYPES.has(extension) && extension !== "deedmap" && extension !== "chain";
}

const COMBINING = /[\u0300-\u036f\u1ab0-\u1aff\u1dc0-\u1dff\u20d0-\u20ff\ufe20-\ufe2f]/g;
const withoutAccents = (text: string): string => text.normalize("NFKD").replace(COMBINING, "");

/** A folder's name made from a title: small letters, digits and "-". Empty when the title has none of them. */
export function slug(title: string, length = 60): string {
  return withoutAccents(title)
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, "-")
    .replace(/^-|-$/g, "")
    .slice(0, length)
    .replace(/-$/, "");
}

/** At most 120 characters, and never half of one that takes two units. */
export const titleOf = (given: unknown, otherwise: string): string =>
  [...String(given ?? "").trim()].slice(0, 120).join("") || otherwise;

/** The name under which a dropped file is kept: letters, digits and the few signs that every system takes. */
export function safeName(given: string): string {
  const last = given.replaceAll("\\", "/").split("/").pop() ?? "";
  const name = withoutAccents(last).replace(/[^A-Za-z0-9._ ()-]/g, "_");
  return name.replace(/^[ .]+/, "").replace(/[ .]+$/, "") || "file";
}

/** "deed", "deed-2", "deed-3"… */
export function* names(base: string, ending = "", laterEnding = ending): Generator<string> {
  yield base + ending;
  for (let n = 2; ; n++) yield `${base}-${n}${laterEnding}`;
}
