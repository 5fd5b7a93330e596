import { isRecord, listOf } from "../src/base";
import { Chain, referenceOf, targetLinesHere, typeOf } from "../src/chain";
import type { ChainDoc, EventRecord, Fields } from "../src/chain/types";

/**
 * What the chain holds of the land that its deeds except, and how each clause stands for the job's target lot. Nobody
 * reads the deeds here: a clause that nobody has recorded isn't listed.
 */
export function exceptionsIn(doc: ChainDoc) {
  const { target, events } = doc;
  const lot = textOf(target).trim();
  const lines = lot ? targetLinesHere(doc, lot) : [];
  const rows = records(events).flatMap((event) =>
    records(event.exceptions)
      .filter(({ words }) => textOf(words))
      .map((entry) => rowOf(event as EventRecord, entry, { lot, lines })),
  );
  return { target: lot, target_name: lot && Chain.lotTitle(lot), exceptions: rows, encumbrances: [] };
}

/** The target in the owner's words, and the lines that they name. */
interface Target {
  lot: string;
  lines: string[];
}

function rowOf(event: EventRecord, entry: Fields, target: Target) {
  const none = textOf(entry.none);
  const standing = none
    ? { status: "none", why: "", unconfirmed: !!entry.none_unconfirmed }
    : standingFor(entry, target);
  return {
    event: event.id,
    deed: [typeOf(event), referenceOf(event), Chain.yearOf(event.date)].filter(Boolean).join(", "),
    line: event.line,
    key: textOf(entry.key),
    words: textOf(entry.words),
    kind: textOf(entry.kind) || "exception",
    none,
    none_by: textOf(entry.none_by),
    ...standing,
    blocking: standing.status === "open",
  };
}

/**
 * What is settled for one lot says nothing of another. Its line tells which lot that is, as the town may since have given its
 * number to another.
 */
function standingFor({ status, why, settled, claimed }: Fields, { lot, lines }: Target) {
  const each = records(settled);
  const isOurs = (one: Fields) =>
    textOf(one.line) ? lines.includes(textOf(one.line)) : textOf(one.lot).trim().toLowerCase() === lot.toLowerCase();
  const ofLot = lot ? each.findLast(isOurs) : undefined;
  const held: Fields = ofLot ?? (each.length ? {} : { status, why });
  const claim = textOf(claimed) && `a mark credited to you says "${claimed}". Make it again if you meant it.`;
  return {
    status: textOf(held.status) || "open",
    why: [textOf(held.why), claim].filter(Boolean).join(" · "),
    unconfirmed: !!held.unconfirmed,
  };
}

const textOf = (value: unknown): string => (typeof value === "string" ? value : "");
const records = (value: unknown): Fields[] => listOf(value).filter(isRecord) as Fields[];
