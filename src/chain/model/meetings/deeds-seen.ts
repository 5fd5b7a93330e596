/**
 * A short digest of what the deeds on some lots say of the land. What was decided about a meeting of lots keeps it, and
 * stands only while it is the same. Other programs write it into chains too, so its text may never change by a character.
 */
import { isRecord } from "../../../base";
import { fnv1a } from "../../hash";
import type { ChainDoc, EventRecord, RecitalRecord } from "../../types";
import { remembered } from "../groups";
import { isTiedToMap } from "../map/annotations";
import { list, textOf } from "../text";
import { canonical, READ_NOTE, recitalLines, toolNote } from "../words/notes";

export function deedsSeen(doc: ChainDoc, lineIds: readonly string[]): string {
  return digestReader(doc)(lineIds);
}

/** `deedsSeen` for many lots of one document: each deed is worked out once. */
export function digestReader(doc: ChainDoc): (lineIds: readonly string[]) => string {
  const recitals = list(doc.recitals).filter(isRecord) as RecitalRecord[];
  const events = list(doc.events).filter(isRecord);
  const textFor = remembered((event: EventRecord) => JSON.stringify(canonical(landWords(event, recitals))));
  return (lineIds) => {
    const lines = new Set(lineIds.map(textOf));
    const deeds = events.filter((event) => lines.has(textOf(event.line))).sort(byId);
    return fnv1a(`[${deeds.map(textFor).join(",")}]`);
  };
}

function landWords(event: EventRecord, recitals: readonly RecitalRecord[]): object {
  const { id, line, date, kind, instrument, grantor, grantee, description, placed, drawings } = event;
  const recorded = recitals.filter((recital) => recital.event === id);
  return {
    id,
    line,
    date: date || null,
    kind: kind || null,
    instrument: instrument || null,
    grantor: grantor || null,
    grantee: grantee || null,
    description: description || null,
    placed: placed || null,
    drawings: drawings || null,
    missing: event.status === "missing",
    merges: list(event.merges),
    documents: list(event.documents).map((entry) => entry?.path || entry?.file || entry?.name || ""),
    recitals: recitalLines(event.notes),
    ...(recorded.length > 0 && {
      recital_records: recorded.map(({ key, page, quote }) => [key ?? null, page ?? null, quote ?? null]),
    }),
    read: wasRead(event),
  };
}

/** Whether anyone read the deed: its words are tied to the map, or a reader's note says so. */
function wasRead(event: EventRecord): boolean {
  return (
    isTiedToMap(event.documents) ||
    textOf(event.notes)
      .split("\n")
      .some((line) => READ_NOTE.test(line) && !toolNote(line))
  );
}

/** By UTF-16 units, as every writer's sorting gives it. */
function byId(a: EventRecord, b: EventRecord): number {
  const [one, other] = [textOf(a.id), textOf(b.id)];
  return one < other ? -1 : one > other ? 1 : 0;
}
