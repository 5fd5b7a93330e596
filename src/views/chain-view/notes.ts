/** The short grey words beside the lines: each at the first of its spots where it covers nothing, or put away. */
import type { Measure } from "./fonts";
import { boxOf, DOT_OUT, type Picture } from "./layout";

export type Segment = readonly [x1: number, y1: number, x2: number, y2: number];

export interface Box {
  x0: number;
  x1: number;
  y0: number;
  y1: number;
}

/** Where a text's point is: its start or its end. */
export type Anchor = "start" | "end";

export interface Spot {
  x: number;
  /** Its baseline. */
  y: number;
  anchor: Anchor;
}

export interface Candidate {
  line: string;
  /** A root's first lots, or the name of a lot that ended. */
  kind: "origin" | "ended";
  text: string;
  spots: Spot[];
}

export interface Note {
  line: string;
  kind: Candidate["kind"];
  text: string;
  shown: boolean;
  box: Box | null;
}

export interface PlacedNotes {
  notes: Note[];
  placed: { candidate: Candidate; spot: Spot }[];
  /** There was no room for any. */
  cramped: boolean;
  /** The words of lots that the drawing doesn't show whole, for their dots' cards. */
  hidden: Map<string, string>;
}

/** Half a line's width with half a pixel of air. */
const LINE_OUT = 2.5;
/** The years stand in the drawing's last pixels. */
const YEARS_BAND = 18;

/** `wasCramped`: as long as they are put away, the words want a little more room, or they would blink during a resize. */
export function placeNotes(picture: Picture, measure: Measure, wasCramped: boolean): PlacedNotes {
  const { asc, desc, px } = measure.fonts.origin;
  const { margins, rowGap, width, height, boxes, segments, words, cut } = picture;
  const track = width - margins.left - margins.right;
  const cramped =
    rowGap < asc + desc + 2 * DOT_OUT + 2 + (wasCramped ? 1 : 0) || track < 24 * px + (wasCramped ? 12 : 0);

  const left = picture.zoomed ? picture.clipLeft + 2 : 2;
  const taken: Box[] = [];
  const hidden = new Map([...cut].map((line) => [line, words.get(line) ?? ""]));
  const placed: PlacedNotes["placed"] = [];
  const notes = picture.candidates.map((candidate): Note => {
    const { line, kind, text } = candidate;
    for (const spot of cramped ? [] : candidate.spots) {
      const box = boxOf(text, kind, spot.x, spot.y, spot.anchor, measure);
      if (!isClear(box)) continue;
      taken.push(box);
      placed.push({ candidate, spot });
      return { line, kind, text, shown: true, box };
    }
    hidden.set(line, words.get(line) ?? "");
    return { line, kind, text, shown: false, box: null };
  });
  return { notes, placed, cramped, hidden };

  function isClear(box: Box): boolean {
    if (box.x0 < left || box.x1 > width - 2 || box.y0 < 0 || box.y1 > height - YEARS_BAND) return false;
    const covers = (other: Box) => overlap(box, other);
    return !boxes.some(covers) && !taken.some(covers) && !segments.some((segment) => crosses(segment, box));
  }
}

const overlap = (a: Box, b: Box) => a.x0 < b.x1 && b.x0 < a.x1 && a.y0 < b.y1 && b.y0 < a.y1;

/** Whether a line touches a box, the line's width included: what is left of it after each side has cut its part away. */
export function crosses([x1, y1, x2, y2]: Segment, { x0, x1: right, y0, y1: bottom }: Box): boolean {
  const [dx, dy] = [x2 - x1, y2 - y1];
  let [from, to] = [0, 1];
  const sides = [
    [-dx, x1 - (x0 - LINE_OUT)],
    [dx, right + LINE_OUT - x1],
    [-dy, y1 - (y0 - LINE_OUT)],
    [dy, bottom + LINE_OUT - y1],
  ] as const;
  for (const [way, room] of sides) {
    if (way === 0 && room < 0) return false;
    if (way < 0) from = Math.max(from, room / way);
    if (way > 0) to = Math.min(to, room / way);
  }
  return from <= to;
}
