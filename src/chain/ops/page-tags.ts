/**
 * Notes on where lots meet name a deed by its registry page. When a second instrument is filed on that page, the notes
 * written before it get the first deed's own tag, so that they don't come to speak of both.
 */
import { isRecord } from "../../base";
import { instrumentOf } from "../model/document";
import { addTo } from "../model/groups";
import { list, textOf } from "../model/text";
import { pageMates, ruledOutKey, ruledOutKeyIn } from "../model/words/notes";
import type { ChainDoc, EventRecord } from "../types";
import { eventsById } from "./lookup";

const PREFIXES = ["Meeting ruled out: ", "Meeting parked: ", "Meeting reopened: "];

export function tagNewPageMates(before: ChainDoc, after: ChainDoc): void {
  const was = eventsById(before);
  const pages = new Set<string>();
  for (const event of list(after.events)) {
    if (isRecord(event) && !sameOnPage(event, was.get(event.id))) pages.add(pageOf(event));
  }
  pages.delete("");
  if (pages.size === 0) return;

  const [old, now] = [onPages(before, pages), onPages(after, pages)];
  for (const [page, events] of now) {
    if (events.length < 2) continue;
    const [oldPage, newPage] = [
      { ...before, events: old.get(page) ?? [] },
      { ...after, events },
    ];
    for (const event of events) {
      const first = was.get(event.id);
      if (!first || pageOf(first) !== page) continue;
      if (pageMates(oldPage, first).length > 0 || pageMates(newPage, event).length === 0) continue;
      tagLines(after, ruledOutKey(event), ruledOutKeyIn(newPage, event));
    }
  }
}

/** A meeting's line as it read before its page's tag; null for any other line. */
export function withoutPageTag(line: string): string | null {
  const match = /^(Meeting (?:ruled out|parked|reopened): .*?) \[[^\]]*\](?= \(|$)/.exec(line);
  return match && match[1]! + line.slice(match[0].length);
}

function tagLines(doc: ChainDoc, key: string, tagged: string): void {
  doc.events.forEach((event, at) => {
    if (!isRecord(event) || typeof event.notes !== "string" || !event.notes.includes(key)) return;
    const lines = event.notes.split("\n").map((line) => tagLine(line, key, tagged));
    // A copy: the record may be the earlier chain's too.
    doc.events[at] = { ...event, notes: lines.join("\n") };
  });
}

function tagLine(line: string, key: string, tagged: string): string {
  const text = line.trim();
  const prefix = PREFIXES.find((start) => text === start + key || text.startsWith(`${start}${key} (`));
  return prefix ? line.replace(prefix + key, () => prefix + tagged) : line;
}

/** The registry page as one text; empty where the record has none. */
function pageOf(event: EventRecord | undefined): string {
  const { book, page } = instrumentOf(event);
  return book && page ? JSON.stringify([textOf(book), textOf(page)]) : "";
}

/** Whether nothing changed by which instruments of one page are told apart. */
function sameOnPage(event: EventRecord, old: EventRecord | undefined): boolean {
  if (event === old) return true;
  if (!old || pageOf(event) !== pageOf(old)) return false;
  return (
    textOf(event.instrument?.number) === textOf(old.instrument?.number) &&
    event.grantor === old.grantor &&
    event.grantee === old.grantee
  );
}

function onPages(doc: ChainDoc, pages: ReadonlySet<string>): Map<string, EventRecord[]> {
  const found = new Map<string, EventRecord[]>();
  for (const event of list(doc.events)) {
    const page = pageOf(event);
    if (pages.has(page)) addTo(found, page, event);
  }
  return found;
}
