/** An instrument as its form shows and reads it: every value a text, empty where there is none. */
import { isRecord, recordOf } from "../../../base";
import { Chain, textOf } from "../../../chain";
import type { EventField, EventRecord, OldStyle } from "../../../chain/types";
import { firstChoice, OTHER } from "./kinds";
import { sharesString } from "./shares";

export const DATES = ["date", "signed", "recorded"] as const;
export type DateName = (typeof DATES)[number];

/** What of an instrument has no box here. */
type NotShown = "sources" | "drawings" | "order" | "placed" | "exceptions" | "slips";

/** A box needs a field that the chain's operations take: else what is typed into it would be stored nowhere. */
export type InstrumentValues = Record<Exclude<EventField, NotShown | "old_style">, string> & {
  /** Empty while no date is in the Old Style. */
  old_style: OldStyle | "";
};

/** As much of a control as reading it needs. */
export interface Box {
  value: string;
}
/** The boxes and menus of the form, each by its name. */
export type BoxName = Exclude<keyof InstrumentValues, "old_style" | "kind" | "number"> | "other";

/** What the chain holds, in the order in which it is compared, as the boxes can show it: compared with what is read, it tells what the user changed. */
export function valuesOf(event: Partial<EventRecord>): InstrumentValues {
  const { interest, shares, old_style } = event;
  const { type, book, page, registry, signed, recorded, docket, number } = recordOf(event.instrument);
  return {
    old_style: isRecord(old_style) ? old_style : "",
    date: lineOf(event.date),
    signed: lineOf(signed),
    recorded: lineOf(recorded),
    kind: textOf(event.kind) || "deed",
    type: lineOf(type),
    book: lineOf(book),
    page: lineOf(page),
    registry: lineOf(registry),
    grantor: lineOf(event.grantor),
    grantee: lineOf(event.grantee),
    grantor_note: linesOf(event.grantor_note),
    description: linesOf(event.description),
    notes: linesOf(event.notes),
    interest: lineOf(isRecord(interest) ? interest.holder : interest),
    status: Chain.STATUSES.find((status) => status === event.status) ?? "unreviewed", // as its menu shows it
    shares: lineOf(sharesString(shares)),
    docket: lineOf(docket),
    number: lineOf(number),
  };
}

/** What the boxes start with. `code` is the Instrument menu's start for a new instrument. */
export function startingTexts(event: EventRecord | null, code?: string): Record<BoxName, string> {
  const { old_style, kind: _, number, docket, ...values } = valuesOf(event ?? {});
  const type = firstChoice(event, code);
  return {
    ...values,
    ...Object.fromEntries(DATES.map((name) => [name, lineOf(recordOf(old_style)[name]) || values[name]])),
    type,
    other: type === OTHER ? values.type : "",
    docket: docket || number,
  };
}

/** A box of one line drops line breaks, and one of several has its own kind of them. Neither is the user's change. */
const lineOf = (value: unknown) =>
  textOf(value)
    .replace(/[\r\n]+/g, "")
    .trim();
const linesOf = (value: unknown) => textOf(value).replace(/\r\n?/g, "\n").trim();
