/** What a deed's own words hold: its description, its drawings, what it excepts and its slips. */
import { textOf } from "../text";

export { DRAWING_GRADES, DRAWING_SHOWS, drawingProblem, drawingsField } from "./drawings";
export {
  EXCEPTION_KEYS,
  EXCEPTION_KINDS,
  EXCEPTION_STATUSES,
  exceptionProblem,
  exceptionsField,
} from "./exceptions";
export { unknownKeys } from "./field-lists";
export { sameClauseByLot, sameClauseElsewhere } from "./same-clauses";
export { SLIP_KEYS, SLIP_KINDS, SLIP_STATUSES, slipProblem, slipsField } from "./slips";

const BEGINS =
  /\b(?:a\s+certain\s+(?:lot|parcel|piece|tract|strip)s?|(?:the\s+)?(?:following|hereinafter)\s+described|(?:beginning|commencing)\s+at|bounded\s+and\s+described|described\s+as\s+follows)\b/i;
const ENDS =
  /\b(?:to\s+have\s+and\s+to\s+hold|in\s+(?:witness|testimony)\s+whereof|and\s+(?:I|we)\s+(?:do\s+)?(?:hereby\s+)?covenant|signed,?\s+sealed\s+and\s+delivered)\b/i;
/** Where no other clause ends the description. */
const MOST = 6000;
const LEAST = 20;

/** The land's description, word for word out of a deed's text, with its exceptions and its "being the same premises". */
export function descriptionWords(text: unknown): string | null {
  const whole = textOf(text)
    .replace(/[ \t\r\n]+/g, " ")
    .trim();
  const begin = whole.search(BEGINS);
  if (begin < 0) return null;
  const rest = whole.slice(begin);
  const end = rest.search(ENDS);
  const words = rest.slice(0, end < 0 ? MOST : end).replace(/[\s,;:]+$/, "");
  const isCut = end < 0 && rest.length > MOST;
  const description = isCut ? `${words.replace(/\s+\S*$/, "")} …` : words;
  return description.length < LEAST ? null : description;
}
