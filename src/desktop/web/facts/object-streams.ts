import { constants, inflateSync } from "node:zlib";

const NEAR = 600;
/** Inflated text of one file, together. */
const BUDGET = 64 * 1024 * 1024;
/** What all the streams of one file may cost, those that lead to nothing too. */
const EFFORT = 10 * BUDGET;
/** The cost of the least stream. */
const START = 8 * 1024;
/** No zlib data inflates to more than so many times its size. */
const MOST_GROWTH = 1032;

/** The texts of a PDF's compressed object streams, where newer files keep their page trees. */
export function objectStreams(file: Buffer, text: string): string[] {
  const texts: string[] = [];
  let budget = BUDGET;
  let effort = EFFORT;
  let end = -1;
  for (const start of streamStarts(text)) {
    if (budget <= 0 || effort <= 0) break;
    if (end < start) end = text.indexOf("endstream", start);
    if (end < 0) break;
    effort -= START;
    try {
      const options = { maxOutputLength: budget, finishFlush: constants.Z_SYNC_FLUSH };
      const inflated = inflateSync(file.subarray(start, end), options);
      texts.push(inflated.toString("latin1"));
      budget -= inflated.length;
    } catch {
      // Not zlib data, or more than the budget. How much it took to find out isn't said, so the most counts.
      effort -= Math.min(budget, (end - start) * MOST_GROWTH);
    }
  }
  return texts;
}

/** Where the data of each object stream begins. */
function* streamStarts(text: string): Generator<number> {
  const STREAM = />>\s*stream/g;
  let last = 0;
  for (let found = STREAM.exec(text); found; found = STREAM.exec(text)) {
    const start = STREAM.lastIndex;
    const dictionary = text.slice(Math.max(last, found.index - 3 * NEAR), found.index);
    last = start;
    if (!isObjectStream(dictionary)) continue;
    if (text[start] === "\n") yield start + 1;
    else if (text.startsWith("\r\n", start)) yield start + 2;
  }
}

/** Its type stands near its end, and its beginning near that. */
function isObjectStream(dictionary: string): boolean {
  if (!dictionary.includes("/ObjStm")) return false;
  let opened = Number.NEGATIVE_INFINITY;
  for (const { 0: token, index } of dictionary.matchAll(/<<|\/Type\s*\/ObjStm/g)) {
    if (token === "<<") opened = index + 2;
    else if (index - opened <= NEAR && dictionary.length - index - token.length <= NEAR) return true;
  }
  return false;
}
