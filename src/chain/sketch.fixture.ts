/**
 * Small chains for tests, drawn in a few lines:
 *
 *     A: 1900 Roe > Day; 1920 Day > Fry
 *     B from A: 1930 Fry > Poe
 *
 * Each lot's instruments are called after it: a1, a2, b1. Whatever else a record holds is given by its id.
 */
import type { ChainDoc, EventRecord, Fields, LineRecord, Operation, OperationName } from "./types";

/** The operations as the agent's JSON and its command lines reach them: with whatever those hold. */
export type FromOutside = { [Name in OperationName]: Operation<Fields> };

export function sketch(text: string, more: Record<string, Fields> = {}): ChainDoc {
  const doc: ChainDoc = { chain: "0.4", title: "Chain of title", rev: 1, lines: [], events: [], revisions: [] };
  for (const row of text.trim().split("\n")) {
    const [, id, from, deeds] = /^\s*(\S+?)(?: from (\S+?))?:(.*)$/.exec(row)!;
    doc.lines.push({ id: id!, name: `Lot ${id}`, ...(from && { from }), ...more[id!] } as LineRecord);
    const drawn = deeds!.split(";").filter((deed) => deed.trim());
    drawn.forEach((deed, at) => {
      const [, date, grantor, grantee] = /^\s*(\S+)\s*(.*?)\s*>\s*(.*?)\s*$/.exec(deed)!;
      const event = { id: `${id!.toLowerCase()}${at + 1}`, line: id!, date: date!, grantor, grantee };
      const instrument = { book: String(doc.events.length + 100), page: "1" };
      doc.events.push({ ...event, instrument, ...more[event.id] } as EventRecord);
    });
  }
  return doc;
}
