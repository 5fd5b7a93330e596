import type { FileInfo } from "../../store/types";
import { wordsOf } from "./segments";
import type { FileKind, FileRef } from "./types";

const MEDIA = "MEDIA:";
const TOKEN = /MEDIA:(\S+)/g;
const LINKED = /\]\(((?:file:|~\/|\/(?!\/)|[A-Za-z]:[\\/])(?:[^\s()]|\([^\s()]*\))*)\)/g;
const IN_CODE = /`((?:\/|~\/)[^`\n]*\.[A-Za-z0-9]{1,8})`/g;
/** The sentence's, not the path's. */
const ENDING = /(?<![.,;:)\]])[.,;:)\]]+$/;

/** The files that a reply hands over, each once, in the order they were named. */
export function fileRefs(content: string): FileRef[] {
  const refs = new Map<string, FileRef>();

  function add(given: string, explicit: boolean): void {
    const path = decoded(given.trim().replace(ENDING, ""));
    const known = refs.get(path);
    if (known) known.explicit ||= explicit;
    else if (path) refs.set(path, { path, explicit });
  }

  for (const words of wordsOf(content)) {
    const rest = words.split("\n").filter((line) => {
      const path = mediaLine(line);
      if (path) add(path, true);
      return !path;
    });
    const text = rest.join("\n");
    for (const [, path] of [...text.matchAll(TOKEN), ...text.matchAll(LINKED)]) add(path!, true);
    for (const [, path] of text.matchAll(IN_CODE)) add(path!, false);
  }
  return [...refs.values()];
}

/** The path of a line that holds nothing else; empty for any other line. */
function mediaLine(line: string): string {
  const text = line.trim();
  return text.startsWith(MEDIA) ? text.slice(MEDIA.length).trim() : "";
}

/** A path as its file is named, also where a link wrote it as an address. */
export function decoded(path: string): string {
  if (!/%[0-9a-f]{2}/i.test(path)) return path;
  try {
    return decodeURI(path);
  } catch {
    return path;
  }
}

/** The text without the lines that hand over files. A file named within a line shows by its own name. */
export function stripMedia(text: string): string {
  if (!text.includes(MEDIA)) return text;
  const lines = text.split("\n").map((line) => (mediaLine(line) ? "" : line));
  return lines.join("\n").replace(TOKEN, (_, named: string) => {
    const path = named.replace(ENDING, "");
    return `\`${baseName(path)}\`${named.slice(path.length)}`;
  });
}

export function baseName(path: string): string {
  let end = path.length;
  while (end > 0 && /[\\/]/.test(path[end - 1]!)) end--;
  const whole = path.slice(0, end);
  return whole.slice(Math.max(whole.lastIndexOf("/"), whole.lastIndexOf("\\")) + 1);
}

/** What a file's card says it is. */
export function fileKind({ name, mime = "" }: Pick<FileInfo, "name"> & Partial<FileInfo>): FileKind {
  if (/\.(?:deedmap|descdraw|chain)$/i.test(name)) return "map";
  if (mime === "application/pdf") return "pdf";
  if (mime.startsWith("image/")) return "img";
  return /\.(?:csv|tsv|xlsx?|ods)$/i.test(name) ? "sheet" : "other";
}
