import { textOf } from "./model/text";

/** 32-bit FNV-1a over a text's UTF-16 units, as 8 hexadecimal digits: short keys, no secrets. */
export function fnv1a(text: string): string {
  let hash = 0x811c9dc5;
  for (let at = 0; at < text.length; at++) hash = Math.imul(hash ^ text.charCodeAt(at), 0x01000193);
  return (hash >>> 0).toString(16).padStart(8, "0");
}

/** What the writer of a note's line is kept under. */
export const noteKey = (line: unknown): string => fnv1a(textOf(line).trim());
