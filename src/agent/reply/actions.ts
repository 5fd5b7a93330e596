import { isRecord } from "../../base";
import { outsideFences } from "./fences";
import { wordsOf } from "./segments";
import type { ReplyAction } from "./types";

const PREFIX = "CORVANE:";
const CLOSING = ["</tool_call>", "</tool_response>", "</think>", "</thinking>"];

/** What a reply asks the page to do, in lines of its own: `CORVANE: {"action": "map.open", "args": {…}}`. */
export function actions(content: string): ReplyAction[] {
  const found: ReplyAction[] = [];
  for (const words of wordsOf(content)) {
    outsideFences(agentsOwn(words), (line) => {
      const action = actionIn(line);
      if (action) found.push(action);
      return null;
    });
  }
  return found;
}

/** A block that quoted such a closing tag ended early, so what stands before it is still a quoted document. */
function agentsOwn(words: string): string {
  const ends = CLOSING.map((tag) => {
    const at = words.lastIndexOf(tag);
    return at < 0 ? 0 : at + tag.length;
  });
  return words.slice(Math.max(...ends));
}

function actionIn(line: string): ReplyAction | null {
  const text = line.trim();
  if (!text.startsWith(PREFIX)) return null;
  try {
    const record: unknown = JSON.parse(text.slice(PREFIX.length));
    if (!isRecord(record) || typeof record.action !== "string") return null;
    const { action, args, ...beside } = record;
    return { action, args: isRecord(args) ? args : beside };
  } catch {
    return null; // it asks for nothing that can be done
  }
}

/** Such a line is never shown, and one that is still coming in is hidden as soon as it can be known. */
export function stripActions(text: string): string {
  if (!text.includes(PREFIX)) return text;
  return outsideFences(text, (line) => (/^[ \t]*CORVANE:[ \t]*(?:\{|$)/.test(line) ? null : line));
}
