import type { BuildRecord } from "../../base/types";

const NUMBERS = /\b(?:alpha|beta|version|v|corvane)\s*(\d+\.\d+(?:\.\d+)?)\b|\b(\d+\.\d+\.\d+)\b/gi;

/** This version's own release notes: what names an older or a newer version is another's. */
export function ownNotes({ version = "", notes }: BuildRecord): string[] {
  const own = version.replace(/^\D+/, "");
  if (!own || !Array.isArray(notes)) return [];
  const isOwn = (note: string) => [...note.matchAll(NUMBERS)].every(([, named, bare]) => (named ?? bare) === own);
  return notes.filter((note): note is string => typeof note === "string" && note.trim() !== "").filter(isOwn);
}
