/** Whether an origin, the instrument a line's land begins with, may be filed on a line now. */
import { isRecord } from "../../../base";
import { CHAIN_COMMAND, SEARCH_COMMAND, TEXT_TOOL } from "../../agentwords";
import { dateKey } from "../../model/dates";
import { searchBackDone } from "../../model/research/searches";
import { list, textOf } from "../../model/text";
import { type GapTool, skillGaps } from "../../model/words/gap-tool";
import { envTextDirs } from "../../model/words/notes";
import type { ChainDoc, EventRecord } from "../../types";
import { eventsOn } from "../lookup";
import { ownWordsOf } from "./exception-taken";

export function originProblem(
  doc: ChainDoc,
  lineId: string,
  placed: unknown,
  file?: string | null,
  date?: unknown,
): string | null {
  const onLine = eventsOn(doc, lineId);
  const origin = onLine.find(({ kind }) => kind === "origin");
  if (origin) {
    const dated = origin.date ? ` (${origin.date})` : "";
    return `Not now: line ${lineId} already has its origin, ${origin.id}${dated}. Next: amend that one (${CHAIN_COMMAND} amend ${file || "<chain>"} --event ${origin.id}) if it is wrong, or remove it first.`;
  }
  const deed = oldestDeedOn(doc, lineId);
  const plans = onLine.filter(({ kind }) => kind === "plan");
  if (!deed && plans.length === 0) {
    return `Not now: line ${lineId} has no deed of its own for its land to begin with. Next: file its oldest deed on it, then search back from it.`;
  }
  return (
    (deed && plans.length === 0 && searchProblem(doc, lineId, deed, file)) ||
    dateProblem([deed, ...plans], date) ||
    (deed && wordsProblem(doc, deed, placed, file)) ||
    null
  );
}

/** The oldest of a line's own deeds. One without a date is taken for the newest. */
export function oldestDeedOn(doc: ChainDoc, lineId: string): EventRecord | null {
  const deeds = eventsOn(doc, lineId).filter(
    ({ kind, status }) => kind !== "origin" && kind !== "plan" && status !== "missing",
  );
  const keyOf = ({ date }: EventRecord) => dateKey(date) || Number.POSITIVE_INFINITY;
  return deeds.reduce<EventRecord | null>(
    (oldest, deed) => (oldest && keyOf(oldest) <= keyOf(deed) ? oldest : deed),
    null,
  );
}

/** Only a search that finds nothing earlier shows that the land begins with this deed. */
function searchProblem(doc: ChainDoc, lineId: string, deed: EventRecord, file?: string | null): string {
  const { id, date } = deed;
  const { done, why, record, need } = searchBackDone(doc, deed);
  if (done) return "";
  const recorded = record ? ` (the search recorded: ${why})` : "";
  const command = `${SEARCH_COMMAND} ${file || "<chain>"} --about ${id} --direction back --index "<the index searched>" --names "<the names searched>" --registry "<the registry>" --first <year> --last <year> --found <how many>`;
  const waits = need ? `: this one waits on ${need}, set once on the registry's setup` : "";
  return `Not now: line ${lineId}'s origin is recorded only after a search back from its oldest deed, ${id} (${date || "undated"}), finds nothing earlier${recorded}. Next: search the index back from ${id}'s date for its grantor, to the year the registry's records begin, and file any earlier deed it finds; then record the search: ${command} (the year the registry's records begin comes from its setup, never typed here${waits}).`;
}

function dateProblem(begins: readonly (EventRecord | null)[], date: unknown): string {
  const given = textOf(date).trim();
  const dates = [...new Set(begins.map((event) => textOf(event?.date)).filter(Boolean))];
  if (!given || dates.length === 0 || dates.some((one) => dateKey(one) === dateKey(given))) return "";
  return `Not now: an origin is dated as the deed or plan its land began with, ${dates.join(" or ")}, not ${given}. Next: give --date ${dates[0]}.`;
}

/** The deed's own words must put it on this lot, as its filed pages have them. */
function wordsProblem(doc: ChainDoc, { id }: EventRecord, placed: unknown, file?: string | null): string {
  const tool = file ? skillGaps() : null;
  const text = envTextDirs();
  if (tool?.deedTexts && !hasPageText(tool, file!, id, text)) {
    return `Not now: ${id}'s page text isn't filed, so its own words can't be quoted. Next: file its text (${TEXT_TOOL}) and read it, then quote its words that put it on this lot.`;
  }
  const quote = quoteOf(placed);
  if (!quote) {
    return `Not now: an origin needs --placed with ${id}'s own words that put it on this lot. Next: quote them from its filed text: --placed '{"basis": "description", "quote": "<its words>"}'.`;
  }
  if (!tool?.ownWords || !tool.quoteInTexts) return "";
  const words = ownWordsOf(tool, doc, file!, [id], text);
  if (words.length === 0) {
    return `Not now: ${id}'s page text isn't filed, so its words can't be checked. Next: file its text (${TEXT_TOOL}), then quote its words that put it on this lot.`;
  }
  if (tool.quoteInTexts(words, quote)) return "";
  return `Not now: the origin's --placed quote isn't in ${id}'s filed text. Next: quote ${id}'s own words that put it on this lot, as its filed text has them.`;
}

function hasPageText(tool: GapTool, file: string, id: string, text: string[]): boolean {
  try {
    const { events } = tool.deedTexts!(file, { text });
    return list(events[id]).some(({ by, where }) => by === "filed" && where !== "description");
  } catch {
    return true; // What can't be read isn't held against the deed.
  }
}

function quoteOf(placed: unknown): string {
  let placing = placed;
  if (typeof placed === "string") {
    try {
      placing = JSON.parse(placed);
    } catch {
      return "";
    }
  }
  return isRecord(placing) ? textOf(placing.quote).trim() : "";
}
