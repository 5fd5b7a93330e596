/**
 * Whether a change would take an open exception out of the job: land that a deed excepts, while nobody yet knows whether
 * the job's target lies inside it.
 */
import { isRecord } from "../../../base";
import { SETTLE_COMMAND, WAIT_COMMAND } from "../../agentwords";
import { quotedParts } from "../../model/research/searches";
import { list, textOf } from "../../model/text";
import { type GapTool, skillGaps } from "../../model/words/gap-tool";
import { envTextDirs, whyNamesDeedWords } from "../../model/words/notes";
import type { ChainDoc, Fields } from "../../types";

/** An exception as the gap tool finds it. */
interface Finding extends Fields {
  key: string;
  event: string;
  deed?: string;
  line: string;
  words: string;
  /** It holds the job open. */
  blocking?: boolean;
  /** What would settle it, where it waits. */
  set_aside?: string;
}

/** The changes that a reason can let through. */
const MOVES = ["move", "remove", "aside", "card", "target"];

export function exceptionTaken(before: ChainDoc, after: ChainDoc, options: Fields): string | null {
  const tool = skillGaps();
  const file = textOf(options.file);
  if (!before || !after || !tool?.analyze || !file) return null;
  const text = Array.isArray(options.textDirs) ? options.textDirs : envTextDirs();
  let was: { exceptions: Fields[]; target_lines: string[] };
  let is: typeof was;
  try {
    was = tool.analyze(file, { text, doc: before });
    is = tool.analyze(file, { text, doc: after });
  } catch {
    return null; // A job that can't be analysed goes on.
  }
  const left = list(is.exceptions) as Finding[];
  const open = (list(was.exceptions) as Finding[]).filter(({ blocking }) => blocking);
  const lostAmong = (remaining: readonly Finding[]) =>
    open.filter((finding) => !remaining.some((other) => isSame(finding, other)));
  const tell = (findings: readonly Finding[], whyOf: (finding: Finding) => string) => {
    if (findings.length === 0 || typeof options.onTaken !== "function") return;
    options.onTaken(findings.map((finding) => takenRecord(finding, textOf(options.cmd), whyOf(finding))));
  };

  if (options.settling) {
    tell(lostAmong(left), () => "no reason was given, and no settling of it was recorded");
    return null;
  }
  const gone = lostAmong(left.filter(({ blocking }) => blocking));
  const byOwner = options.by === "user";
  // The owner may take out what waits; to everyone else it is as open as any other.
  const lost = gone.filter((finding) => !(byOwner && finding.set_aside));
  const why = textOf(options.why).trim();
  const whyGone = (finding: Finding) =>
    lost.includes(finding) ? why.slice(0, 400) : `set aside, waiting on: ${textOf(finding.set_aside).slice(0, 300)}`;
  if (lost.length === 0) {
    tell(gone, whyGone);
    return null;
  }
  const isMove = MOVES.includes(textOf(options.cmd));
  if (byOwner && isMove && why && givesReason(tool, why, lost, before, file, text)) {
    const [first] = lost as [Finding];
    const lot = textOf(list(was.target_lines)[0] ?? first.line);
    if (!whyNamesDeedWords(why, before, lot, first.event, file)) {
      tell(gone, whyGone);
      return null;
    }
  }
  return refusal(lost, file, byOwner, isMove);
}

const isSame = (one: Finding, other: Finding) =>
  one.key === other.key || (one.event === other.event && one.words === other.words);

function takenRecord({ event, deed, key, words }: Finding, how: string, why: string): Fields {
  return { event, deed: textOf(deed || event), key, words: textOf(words).slice(0, 300), how, why };
}

/** Whether a reason quotes or cites anything beside the excepting deeds: their own words are none. */
function givesReason(
  tool: GapTool,
  why: string,
  lost: readonly Finding[],
  doc: ChainDoc,
  file: string,
  text: string[],
): boolean {
  const ids = [...new Set(lost.map(({ event }) => event))];
  const own = ownWordsOf(tool, doc, file, ids, text);
  const isOwn = (quote: string) => own.length > 0 && tool.quoteInTexts?.(own, quote) === true;
  const quotes = quotedParts(why);
  if (quotes.some((quote) => quote.length >= 6 && !isOwn(quote))) return true;

  const rest = quotes.filter(isOwn).reduce((left, quote) => left.replace(quote, () => " "), why);
  const excepting = list(doc.events).filter((event) => isRecord(event) && ids.includes(event.id));
  const ownKeys = excepting.flatMap((event) => tool.eventKeys?.(event) ?? []);
  return list(tool.findCitations?.(rest)).some(({ key }) => !ownKeys.includes(key));
}

/** Some deeds' own words as filed; none where they can't be read. */
export function ownWordsOf(
  tool: GapTool,
  doc: ChainDoc,
  file: string,
  ids: string[],
  text: string[],
): readonly unknown[] {
  try {
    return list(tool.ownWords?.(file, doc, ids, { text }));
  } catch {
    return [];
  }
}

/** The firm's server knows this refusal by how it begins. */
function refusal(lost: readonly Finding[], file: string, byOwner: boolean, isMove: boolean): string {
  const [{ event, key, words }] = lost as [Finding];
  const more = lost.length > 1 ? ` (${lost.length - 1} more like it)` : "";
  const settle = `${SETTLE_COMMAND} ${file} --key "${key}"`;
  return [
    `This would take an open exception out of the job: ${event}'s "${textOf(words).slice(0, 100)}" (${key}), whether the target lies inside it not yet settled${more}, so not now. `,
    `Next: ${settle} --set-aside "<what would settle it>", then run this again: it stays open in the report, and what the change takes out is said in the owner's report. `,
    `Settling it, when the deeds show how, is ${settle} --status <outside or inside> --why "<the deeds' words that show it>" --quote "<three or more words of the deed, as its page has them>"`,
    byOwner && isMove && "; a deed that isn't this chain's moves with --why naming the deeds' words that show it",
    ".",
    !byOwner &&
      isMove &&
      ` This server has no decider to rule on a why, so a why doesn't let it through: the owner decides (tell the owner what the deeds say, then wait for the owner's answer alone: ${WAIT_COMMAND}).`,
  ]
    .filter(Boolean)
    .join("");
}
