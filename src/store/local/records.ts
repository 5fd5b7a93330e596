import { nameOf } from "../../base";
import type { StoredFile } from "../routes/files";
import { mediaType } from "../routes/paths";
import type { ListedFile } from "../types";

/** A file as the page's object store keeps it, under its path. */
export interface FileRecord extends ListedFile {
  blob: Blob;
}

export function recordOf(path: string, bytes: Blob, modified: number): FileRecord {
  const mime = mediaType(path, bytes.type);
  // A link to the blob shows it by the blob's own type.
  const blob = bytes.type === mime ? bytes : bytes.slice(0, bytes.size, mime);
  return { path, name: nameOf(path), blob, size: blob.size, modified, mime };
}

export const asStored = ({ blob, ...file }: FileRecord): StoredFile => ({
  ...file,
  bytes: async () => blob,
  text: () => blob.text(),
});

let last = 0;

/** A modified time later than every one given in this page, and than `stored`, which another tab may have given. */
export function nextTime(stored = 0): number {
  last = Math.max(Date.now(), last + 1, stored + 1);
  return last;
}
