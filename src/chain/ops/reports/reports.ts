/** A lot's chain of title as lines of text. */
import { counted } from "../../../base";
import { lineOf } from "../../model/owners/owners";
import { list, textOf } from "../../model/text";
import type { ChainDoc, ChainGraph, EventSummary, LogEntry } from "../../types";
import { noteLines } from "../note-lines";

export { cutText, lineLabels, lineLot, lotRef, membersLabel, shortName } from "./lot-labels";

export function formatEvent(event: EventSummary): string {
  const { date, written, type, kind, grantor, grantee, status, documents } = event;
  return [
    date + (written && written !== date ? ` (${written})` : ""),
    type || kind,
    `${grantor || "?"} -> ${grantee || "?"}`,
    `[${recordedAt(event)}]`,
    ...(status === "unreviewed" ? [] : [`(${status})`]),
    ...(documents.length > 0 ? [`+${counted(documents.length, "doc")}`] : []),
  ].join("  ");
}

function recordedAt({ book, page, docket, number, status }: EventSummary): string {
  if (book && page) return `Bk ${book} Pg ${page}`;
  if (docket) return `Docket ${docket}`;
  if (number) return `No. ${number}`;
  return status === "missing" ? "not found (recited only)" : "no book/page";
}

/** The report of what `log` gave for a lot. */
export function logText(graph: ChainGraph, lineId: string, entries: readonly LogEntry[]): string {
  const { name, src } = lineOf(graph, lineId);
  const notes = noteLines(src);
  return [
    `Chain of title for ${name} (newest first)`,
    ...(notes.length > 0 ? [`  notes: ${notes.join(`\n${" ".repeat(9)}`)}`] : []),
    ...entries.flatMap((entry) => {
      const text = entryText(graph, entry);
      return text === null ? [] : "  ".repeat(entry.depth + 1) + text;
    }),
  ].join("\n");
}

function entryText(graph: ChainGraph, entry: LogEntry): string | null {
  const nameOf = (line: string) => lineOf(graph, line).name;
  switch (entry.type) {
    case "event":
      return entry.event.id.padEnd(6) + formatEvent(entry.event);
    case "exception": {
      const { id, date, grantor, grantee } = entry.event;
      return `   excepting ${nameOf(entry.out)}: ${date} ${grantor || "?"} -> ${grantee || "?"} (${id})`;
    }
    case "merge":
      return `   merged in ${nameOf(entry.from)}, whose chain is:`;
    case "split": {
      const rest = entry.rejoins ? " (that chain is listed here)" : "; before that:";
      return `-- ${nameOf(entry.line)} was split from ${nameOf(entry.from)} on ${entry.date}${rest}`;
    }
    case "listed":
      return `   (the chain of ${nameOf(entry.line)} from here back is listed above)`;
    default:
      return null;
  }
}

/**
 * Keeps a deed in its place while a lot splits off at it. `change` says in words what was wanted: "remove a3".
 */
export function splitAtError(doc: ChainDoc, eventId: string, change: string, toLine?: string): void {
  const lots = list(doc.lines).flatMap((line) => (line && line.at === eventId ? textOf(line.id) : []));
  if (lots.length === 0) return;
  if (toLine !== undefined && lots.includes(toLine)) {
    throw new Error(
      `${eventId} is the deed that makes lot ${toLine} (where it splits from the land it came from), so it stays on the line it splits from, never on ${toLine} itself: the lot's own deeds start after it. Leave ${eventId} where it is. If a ruling asked for this move, it can't be done: propose again with this reason, or carry on with other work.`,
    );
  }
  const [which, each] = lots.length > 1 ? [`lots ${lots.join(", ")} split`, "each"] : [`lot ${lots[0]} splits`, "it"];
  throw new Error(
    `${eventId} is where ${which} from the land it came from: set where ${each} splits first (line rebase --id ${lots[0]} --onto <the line> --at <another deed>), then ${change}.`,
  );
}
