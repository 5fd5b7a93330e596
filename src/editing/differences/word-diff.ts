/**
 * Two readings of a text, side by side: each stretch that differs whole, with a few of the same words around it. Words
 * that only look alike never read alike: spaces and marks that don't show stand as "·".
 */
import { textOf } from "../../chain";

export type Reading = [was: string, now: string, hasDots: boolean];

/** Letters of the same words kept beside a changed stretch. */
const DIFF_CONTEXT = 30;
/** A longer changed stretch shows its two ends alone. */
const DIFF_STRETCH = 400;
/** The most pairs of words that are compared one by one. */
const DIFF_CELLS = 250_000;

/** Joiners, fillers, direction marks and the like; every white space but the plain one; and all but the last of a run. */
const UNSEEN = new RegExp(
  `[${[
    String.raw`\u00AD\u034F\u061C\u115F\u1160\u3164\uFFA0\u17B4\u17B5\u180B-\u180F`,
    String.raw`\u200B-\u200F\u202A-\u202E\u2060-\u206F\uFE00-\uFE0F\uFEFF`,
  ].join("")}]|[^\\S ]| (?= )`,
  "g",
);

type Segment = { same: string } | { was: string; now: string };

export function diffPair(a: unknown, b: unknown): Reading {
  const [before, after] = [textOf(a), textOf(b)];
  const shown = segmentsOf(before, after).filter((segment) => !("same" in segment) || segment.same);
  let hasDots = false;
  const dotted = (text: string) => {
    const ends = stretch(text);
    const seen = ends.replace(UNSEEN, "·");
    hasDots ||= seen !== ends;
    return seen;
  };
  const pairs = shown.map((segment, place) => {
    if (!("same" in segment)) return [dotted(segment.was), dotted(segment.now)];
    const words = context(segment.same, place === 0, place === shown.length - 1);
    return [words, words];
  });
  const was = pairs.map(([text]) => text).join("");
  const now = pairs.map(([, text]) => text).join("");
  const alike = was === now && before !== after;
  return [was, alike ? `${now} (its spacing or a mark that doesn't show differs)` : now, hasDots];
}

function segmentsOf(before: string, after: string): Segment[] {
  const [a, b] = [wordsOf(before), wordsOf(after)];
  const shorter = Math.min(a.length, b.length);
  let start = 0;
  while (start < shorter && a[start] === b[start]) start++;
  let end = 0;
  while (end < shorter - start && a.at(-1 - end) === b.at(-1 - end)) end++;

  const segments: Segment[] = [{ same: a.slice(0, start).join("") }];
  for (const segment of aligned(a.slice(start, a.length - end), b.slice(start, b.length - end))) add(segments, segment);
  add(segments, { same: a.slice(a.length - end).join("") });
  return segments;
}

/** Words and the spaces between them, in turn. */
const wordsOf = (text: string): string[] => text.match(/\s+|\S+/g) ?? [];

/** Beside one of its own sort, a segment joins it. */
function add(segments: Segment[], next: Segment): void {
  const last = segments.at(-1);
  if (last && "same" in last && "same" in next) last.same += next.same;
  else if (last && "was" in last && "was" in next) {
    last.was += next.was;
    last.now += next.now;
  } else segments.push(next);
}

/** What two runs of words share in the same order, and what stands between. */
function aligned(a: readonly string[], b: readonly string[]): Segment[] {
  if (!a.length && !b.length) return [];
  if (!a.length || !b.length || a.length * b.length > DIFF_CELLS) return [{ was: a.join(""), now: b.join("") }];
  const width = b.length + 1;
  const shared = new Uint16Array((a.length + 1) * width); // of the words from i and j on
  for (let i = a.length - 1; i >= 0; i--) {
    for (let j = b.length - 1; j >= 0; j--) {
      const [below, right] = [shared[(i + 1) * width + j]!, shared[i * width + j + 1]!];
      shared[i * width + j] = a[i] === b[j] ? shared[(i + 1) * width + j + 1]! + 1 : Math.max(below, right);
    }
  }
  const segments: Segment[] = [];
  let [i, j] = [0, 0];
  while (i < a.length || j < b.length) {
    if (i < a.length && a[i] === b[j]) {
      segments.push({ same: a[i]! });
      i++;
      j++;
    } else if (j === b.length || (i < a.length && shared[(i + 1) * width + j]! >= shared[i * width + j + 1]!)) {
      segments.push({ was: a[i++]!, now: "" });
    } else segments.push({ was: "", now: b[j++]! });
  }
  return segments;
}

function stretch(text: string): string {
  const letters = Array.from(text);
  const half = DIFF_STRETCH / 2;
  if (letters.length <= DIFF_STRETCH) return text;
  return `${letters.slice(0, half).join("")} … ${letters.slice(-half).join("")}`;
}

/** Of the same words, those beside a changed stretch. */
function context(text: string, isFirst: boolean, isLast: boolean): string {
  const { length } = Array.from(text);
  if (isFirst) return length > DIFF_CONTEXT ? `…${tail(text)}` : text;
  if (isLast) return length > DIFF_CONTEXT ? `${head(text)}…` : text;
  return length > 2 * DIFF_CONTEXT + 3 ? `${head(text)} … ${tail(text)}` : text;
}

function head(text: string): string {
  const letters = Array.from(text).slice(0, DIFF_CONTEXT);
  const space = letters.lastIndexOf(" ");
  return letters.slice(0, space > DIFF_CONTEXT / 2 ? space : undefined).join("");
}

/** In a part that reads as a list, an entry that changed is named from its start. */
function tail(text: string): string {
  const entry = text.slice(text.lastIndexOf("; ") + 2);
  if (text.includes("; ") && Array.from(entry).length <= 3 * DIFF_CONTEXT) return entry;
  const letters = Array.from(text).slice(-DIFF_CONTEXT);
  const space = letters.indexOf(" ");
  return letters.slice(space >= 0 && space < DIFF_CONTEXT / 2 ? space + 1 : 0).join("");
}
