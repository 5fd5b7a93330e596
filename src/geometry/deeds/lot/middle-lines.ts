import { anyOf, expression } from "../words/phrases";

/** In letters: looking through a long text for its end takes a while. */
const ONE_SENTENCE = 300;

/**
 * "25 feet on each side of the following described center line:", "an easement 20 feet wide, the center line of which is described
 * as follows:", "all of Lot 5 lying east of a line described as follows:": what follows goes around no lot.
 */
export function describesLine(head: string): boolean {
  const words = head
    .slice(-ONE_SENTENCE)
    .replace(/(?:cent(?:er|re)|middle)(?:[ -]*line|(?= of which))/gi, "center line")
    .replace(/\W+$/, "");
  if (GOES_AROUND.test(words)) return false;
  if (LINE_FOLLOWS.test(words)) return true;
  const clause = words.split(/[,;]|\band\b/i).at(-1)!;
  const isLine = CENTER_LINE.test(clause) || (A_LINE.test(clause) && BESIDE_LINE.test(words));
  return isLine && DESCRIBED.test(clause);
}

const GOES_AROUND = new RegExp(anyOf("bounded, within, inside"), "i");
const LINE_FOLLOWS = expression(
  `${anyOf("following (described) (center) line")}(?! trees)`,
  `${anyOf("north*|south*|east*|west* of a line")}$`, // "lying south of a line | beginning at a pin"
  `${anyOf("each|either|both side(s) of a|the (center) line, route (of which) is|being|runs, route (of which) is|being|runs as follows")}$`, // "10 feet on each side of a line | beginning at a pin"
  `${anyOf("center line, (boundary|dividing|division) line between")}[^.,:;]*${anyOf("is|be|run|runs as follows, shall|to be")}$`, // "The center line of the road is as follows"
);

/** "The center line of said strip", but not "the center line of Main Street" */
const ITS_OWN = `(?! of (?!${anyOf("which, said|the|such strip|easement")}))`;
const CENTER_LINE = new RegExp(`${anyOf("center line")}${ITS_OWN}|${anyOf("line of which")}`, "i");
const A_LINE = new RegExp(`${anyOf("a line")}${ITS_OWN}`, "i");
/** "A strip on both sides of a line", "lying east of a line" */
const BESIDE_LINE = /\b(?:strip|lying)\b.*\ba\s+line\b/i;
const DESCRIBED = new RegExp(`${anyOf("described, follows, as, thus, thereof, of which")}$`, "i");
