/** What the sketches, plats and plans on a deed's pages show, as read from the images. */
import { isRecord } from "../../../base";
import type { Drawing } from "../../types";
import { isOneOf, isPresent, textOf } from "../text";
import { listField } from "./field-lists";

export const DRAWING_SHOWS = [
  "line",
  "abutter",
  "road",
  "water",
  "monument",
  "lot",
  "north",
  "label",
  "other",
] as const;

/** How far a drawing can be trusted. */
export const DRAWING_GRADES = ["rough", "to scale", "surveyed"] as const;

const SHAPE = '[{ "page", "grade", "shows": [{ "what", "text" }] }]';
const EXAMPLE = '[{"page":1,"grade":"rough","shows":[{"what":"abutter","text":"Hobbs"}]}]';

/**
 * Checks run in order and the first failure is returned as a sentence; an empty string means the
 * drawing can be written. `written` relies on this, since it maps over `shows` and trims each text
 * without checking again.
 */
export function drawingProblem(drawing: unknown): string {
  if (!isRecord(drawing)) return "A drawing is { page, grade, shows: [{ what, text }] }.";
  const { page, grade, shows } = drawing;
  // A missing page is allowed. A page given as text is converted first, so "3" passes, while 0,
  // 1.5 and "two" are refused.
  if (isPresent(page) && !(Number.isInteger(pageOf(page)) && pageOf(page) >= 1))
    return "Its page must be a page number.";
  if (isPresent(grade) && !isOneOf(DRAWING_GRADES, grade)) {
    return `Its grade must be ${DRAWING_GRADES.join(", ")} (how far it can be trusted).`;
  }
  if (!Array.isArray(shows) || shows.length === 0) {
    return 'It lists nothing it shows ("shows": each line, abutter, road, monument... as written on it).';
  }
  for (const item of shows) {
    if (!isRecord(item) || typeof item.text !== "string" || !item.text.trim()) {
      return 'Each thing it shows needs its "text": the words, figures or name as written on the drawing, or what is drawn.';
    }
    if (isPresent(item.what) && !isOneOf(DRAWING_SHOWS, item.what)) {
      return `"${textOf(item.what)}" isn't a kind of thing a drawing shows (${DRAWING_SHOWS.join(", ")}).`;
    }
  }
  return "";
}

/** The drawings to write on an event. */
export function drawingsField(value: unknown): Drawing[] {
  // One bad drawing refuses the whole list, and the error counts from 1, so the second drawing is
  // "Drawing 2".
  return listField(value, "drawings", SHAPE, EXAMPLE).map((drawing, index) => {
    const problem = drawingProblem(drawing);
    if (problem) throw new Error(`Drawing ${index + 1}: ${problem}`);
    return written(drawing as Drawing);
  });
}

/**
 * The spread comes first, so fields unknown here survive and the tidied ones replace their
 * originals. A drawing without a grade gets the lowest, "rough".
 */
function written(drawing: Drawing): Drawing {
  const { page, grade, shows } = drawing;
  return {
    ...drawing,
    ...(isPresent(page) && { page: pageOf(page) }),
    shows: shows.map((item) => ({ ...item, text: item.text.trim() })),
    grade: grade ?? "rough",
  };
}

/**
 * The check and the writer share this conversion, so a page is stored as the same number that was
 * checked.
 */
const pageOf = (page: unknown) => Number(textOf(page));
