/** The lines of notes: how one is known again, and whether new ones settle open work. */
import { normWords, textOf } from "../model/text";
import { NOTE_MARKERS } from "../model/words/notes";

export function noteLines(event: { notes?: unknown }): string[] {
  return textOf(event.notes)
    .split("\n")
    .map((line) => line.trim())
    .filter(Boolean);
}

/** A line's words in one order: case, spacing, punctuation and word order don't make another line of it. */
export function noteWords(line: unknown): string {
  return normWords(line).split(" ").sort().join(" ");
}

/** The lines of new notes that say something the old ones didn't. */
export function addedText(was: unknown, now: unknown): string {
  const old = new Set(textOf(was).split("\n").map(noteWords));
  old.delete("");
  return textOf(now)
    .split("\n")
    .filter((line) => line.trim() && !old.has(noteWords(line)))
    .join("\n");
}

export function settlingNote(text: unknown): boolean {
  const settling = NOTE_MARKERS.filter((marker) => marker.progress);
  return textOf(text)
    .split("\n")
    .some((line) => settling.some(({ re }) => re.test(line)));
}

export function notesProgress(was: unknown, now: unknown): boolean {
  return settlingNote(addedText(was, now));
}
