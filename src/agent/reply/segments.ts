import type { Segment } from "./types";

const OPENING = /<(think|thinking|tool_call|tool_response)>/g;
const HALF_TAG = /<\/?[A-Za-z_]{0,14}$/;

/** A reply's text split into the agent's words, its thinking and its tools' blocks. */
export function segments(text: string, streaming = false): Segment[] {
  const found: Segment[] = [];
  let at = 0;
  while (at < text.length) {
    OPENING.lastIndex = at;
    const tag = OPENING.exec(text);
    if (!tag) {
      // The beginning of a tag that is still on its way isn't the agent's words.
      found.push({ type: "text", text: streaming ? text.slice(at).replace(HALF_TAG, "") : text.slice(at) });
      break;
    }
    if (tag.index > at) found.push({ type: "text", text: text.slice(at, tag.index) });
    const type = tag[1]!.startsWith("think") ? "think" : (tag[1] as "tool_call" | "tool_response");
    const closing = `</${tag[1]}>`;
    const end = text.indexOf(closing, OPENING.lastIndex);
    if (end < 0) {
      found.push({ type, text: text.slice(OPENING.lastIndex), open: true });
      break;
    }
    found.push({ type, text: text.slice(OPENING.lastIndex, end) });
    at = end + closing.length;
  }
  return found;
}

/** The stretches of the agent's own words in a whole reply. */
export const wordsOf = (content: string): string[] =>
  segments(content).flatMap(({ type, text }) => (type === "text" ? [text] : []));
