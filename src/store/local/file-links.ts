import { linkTo, withdraw } from "../links";
import type { StoredFile } from "../routes/files";
import type { FileInfo } from "../types";

/** The last link made for each path, and the modified time it was made for. */
const links = new Map<string, { modified: number; url: string }>();

/** A stored file with its blob link. An unchanged file keeps its link; a changed file's old link is withdrawn. */
export async function linkOf({ bytes, text: _, ...file }: StoredFile): Promise<FileInfo> {
  const blob = await bytes();
  let link = links.get(file.path);
  if (link?.modified !== file.modified) {
    if (link) withdraw(link.url);
    link = { modified: file.modified, url: linkTo(blob) };
    links.set(file.path, link);
  }
  return { ...file, inline: true, url: link.url };
}
