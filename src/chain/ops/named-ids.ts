/** Every place in a chain's records that names an instrument by its id. */
import { isRecord } from "../../base";
import { list } from "../model/text";
import type { ChainDoc, Fields } from "../types";

/** A record and the field of it that holds the id, a list of ids, or other words. */
export type NamingPlace = [holder: Fields, field: string];

export function* namingPlaces(doc: ChainDoc): Generator<NamingPlace> {
  for (const instrument of [...records(doc.events), ...records(doc.asides)]) yield* inInstrument(instrument);
  for (const aside of records(doc.asides)) yield [aside, "about"];
  for (const line of records(doc.lines)) {
    yield [line, "at"];
    if (isRecord(line.tie)) yield [line.tie, "event"];
  }
  // A search for a lot's own deed is about the lot.
  for (const search of records(doc.searches)) if (search.direction !== "lot") yield [search, "about"];
  for (const recital of records(doc.recitals)) yield [recital, "event"];
  for (const explanation of records(doc.explanations)) yield* places(explanation, "about", "record");
  for (const listing of records(doc.current_listings)) yield [listing, "event"];
}

function* inInstrument({ placed, draw, exceptions, slips, documents }: Fields): Generator<NamingPlace> {
  for (const placing of [placed, draw]) if (isRecord(placing)) yield [placing, "same_as"];
  for (const exception of records(exceptions)) yield [exception, "traced"];
  for (const slip of records(slips)) {
    yield [slip, "cured_by"];
    for (const evidence of records(slip.evidence)) yield [evidence, "event"];
  }
  for (const { target } of records(documents).flatMap((entry) => records(entry.annotations))) {
    if (isRecord(target) && target.kind === "name") yield [target, "ids"];
  }
}

const places = (holder: Fields, ...fields: string[]) => fields.map((field): NamingPlace => [holder, field]);
const records = (values: unknown): Fields[] => list(values).filter(isRecord) as Fields[];
