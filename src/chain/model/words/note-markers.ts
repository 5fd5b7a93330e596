/**
 * Whose words a line of a deed's notes holds. Readers write down what the deed says; the tools and the agent add lines
 * about it, and those are never the deed's words.
 */
import { GAP_TOOL } from "../../agentwords";
import { textOf } from "../text";

export interface NoteMarker {
  marker: string;
  re: RegExp;
  /** Such a line brings the job's open work on. */
  progress: boolean;
}

/** The lines that the tools and the agent add. */
export const NOTE_MARKERS: readonly NoteMarker[] = [
  { marker: "ref", re: /^\s*ref\s+\S+:/i, progress: true },
  { marker: "not found", re: /^\s*(?:not\s+found|out\s+of\s+scope)\s*:/i, progress: false },
  { marker: "searched", re: /^\s*Searched:/i, progress: false },
  { marker: "meeting ruled out", re: /^\s*Meeting ruled out:/i, progress: true },
  { marker: "meeting parked", re: /^\s*Meeting parked:/i, progress: false },
  { marker: "meeting reopened", re: /^\s*Meeting reopened:/i, progress: false },
  { marker: "forward search", re: /^\s*Forward search/i, progress: false },
  { marker: "no current", re: /^\s*No current/i, progress: true },
  { marker: "not an abutter", re: /^\s*Not (?:an? abutter|abutting):/i, progress: true },
  { marker: "ruled out as not", re: /^\s*Ruled out as not/i, progress: true },
];

/** A reader's note that the deed was read on its pages. */
export const READ_NOTE =
  /\b(?:read\s+by\s+(?:cron-\d+|the\s+reader|merro|eye)|transcribed\s+by\s+the\s+(?:handwriting(?:\s+|-))?reader|read\s+(?:in\s+full\s+)?from\s+the\s+(?:registry|library|scan|reader)\w*)\b/i;

const RECITAL_WORDS =
  /\b(?:source\s+of\s+(?:[\w.']+\s+){0,2}title|sources?\s+recited|recites|recited|recital|chain\s+statement|being\s+the\s+same\s+premises)\b/i;

const TOOL_WORDS =
  /\b(?:references?\s+list|the\s+list\s+(?:shows|says)|gaps\s+list|meetings\s+list|decider|helpers?['’]?\s+board|board['’]s\s+rulings?)\b/i;
const RULING = /\bruling\b/i;
const COURT_WORDS =
  /\b(?:courts?|probate|judge|judicial|decree|docket|justice|appeals|commission\w*|planning|zoning)\b/i;

export function toolNote(line: unknown): boolean {
  const text = textOf(line);
  return NOTE_MARKERS.some(({ re }) => re.test(text));
}

/** Whether a sentence recites where title came from. */
export function RECITAL_NOTE(text: unknown): boolean {
  return RECITAL_WORDS.test(textOf(text));
}

/** Whether a sentence speaks of the tools' findings. A ruling is theirs unless a court made it. */
export function NOTE_ABOUT_TOOLS(text: unknown): boolean {
  const words = textOf(text);
  if (TOOL_WORDS.test(words) || words.toLowerCase().includes(GAP_TOOL)) return true;
  return RULING.test(words) && !COURT_WORDS.test(words);
}

/** The sentences of a deed's notes that are its own recital of title. */
export function recitalLines(notes: unknown): string[] {
  return textOf(notes)
    .split("\n")
    .map((line) => line.trim())
    .filter((line) => line && !toolNote(line))
    .flatMap((line) => line.split(/(?<=\.)\s+(?=[A-Z])/))
    .filter((sentence) => RECITAL_NOTE(sentence) && !NOTE_ABOUT_TOOLS(sentence));
}
