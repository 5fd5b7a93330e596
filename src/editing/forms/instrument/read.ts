/** Reads the form's boxes into the values that the chain's operations take, or says what is wrong in them. */
import { Chain, textOf } from "../../../chain";
import type { DeedFields, Fields, OldStyle } from "../../../chain/types";
import { OTHER, writtenBy } from "./kinds";
import { type DateBoxes, isOldStyle } from "./old-style";
import { readShares } from "./shares";
import { type Box, type BoxName, DATES, type InstrumentValues } from "./values";

export interface InstrumentBoxes<B extends Box = Box> extends DateBoxes<B>, Record<BoxName, B> {
  /** What the instrument held when the form opened. */
  orig: {
    /** The Instrument menu's starting choice. */
    code: string;
    values: InstrumentValues;
  };
}

export type Reading<B> = { fields: InstrumentValues } | { error: string; el: B };

/** Recorded by docket, where others have a number. */
const BY_DOCKET = ["probate", "court", "will"];
const DATE_WORDS = { date: "date", signed: "signed date", recorded: "recorded date" };
const PARTIES = "Who it is from and to: fill in the grantor and the grantee.";

export const badDate = (what = "date") => `The ${what} must be YYYY, YYYY-MM or YYYY-MM-DD.`;

/** For an edit, an empty value is one that the user emptied, and what was left alone reads as it was stored. */
export function readInstrument<B extends Box>(boxes: InstrumentBoxes<B>, edit = false): Reading<B> {
  const { values: was } = boxes.orig;
  const typed = (name: BoxName) => boxes[name].value.trim();
  const wrong = (error: string, name: BoxName) => ({ error, el: boxes[name] });

  const dates = { date: typed("date"), signed: typed("signed"), recorded: typed("recorded") };
  const texts: OldStyle = {};
  for (const name of DATES) {
    if (!dates[name] || !isOldStyle(boxes, name)) continue;
    const date = Chain.parseOldStyle(dates[name]);
    if (!date) return wrong(`The Old Style ${DATE_WORDS[name]} ${OLD_STYLE}`, name);
    texts[name] = date.text;
    dates[name] = date.ns;
  }
  for (const name of DATES) {
    const isGiven = name === "date" || dates[name]; // an instrument always has a date
    if (isGiven && !Chain.parseDate(dates[name])) return wrong(badDate(DATE_WORDS[name]), name);
  }

  const choice = boxes.type.value;
  if (choice === OTHER && !typed("other")) return wrong("Type what kind of instrument it is.", "other");
  const { kind, type } = writtenBy(choice, typed("other"));
  const isKept = edit && choice === boxes.orig.code;

  const shares = typed("shares");
  const read = !shares || (edit && shares === was.shares) ? { text: shares } : readShares(shares);
  if ("error" in read) return wrong(read.error, "shares");

  const fields: InstrumentValues = {
    old_style: boxes.oldStyle.checked ? texts : "",
    ...dates,
    kind: isKept ? was.kind : kind,
    type: isKept && choice !== OTHER ? was.type : type,
    book: typed("book"),
    page: typed("page"),
    registry: typed("registry"),
    grantor: typed("grantor"),
    grantee: typed("grantee"),
    grantor_note: typed("grantor_note"),
    description: typed("description"),
    notes: typed("notes"),
    interest: typed("interest"),
    status: boxes.status.value,
    shares: read.text,
    docket: edit ? was.docket : "",
    number: edit ? was.number : "",
  };
  const docket = typed("docket");
  if (!edit || docket !== (was.docket || was.number)) fields[docketKey(fields)] = docket;

  const needsParties = !edit && Chain.NEEDS_PARTIES.some((needing) => needing === fields.kind);
  if (needsParties && !fields.grantor) return wrong(PARTIES, "grantor");
  if (needsParties && !fields.grantee) return wrong(PARTIES, "grantee");
  return { fields };
}

const OLD_STYLE =
  "must read like 1699/1700-02-10 (1 January to 24 March, with both years), 1700-04-02, 1700-04 or 1699.";

/** Which of the two the one box stands for: the one that is stored, else the one that such an instrument has. */
function docketKey({ docket, number, kind }: InstrumentValues): "docket" | "number" {
  if (docket || number) return docket ? "docket" : "number";
  return BY_DOCKET.includes(kind) ? "docket" : "number";
}

/** A new instrument is written with what was filled in. */
export const filledIn = (values: InstrumentValues): DeedFields =>
  Object.fromEntries(Object.entries(values).filter(([, value]) => value !== ""));

/** What the user changed, as `amend` takes it: set, or named in `clear`. */
export function changesTo(was: InstrumentValues, now: InstrumentValues): DeedFields & { clear?: string[] } {
  const clear: string[] = [];
  const changed: Fields = {};
  for (const [name, value] of Object.entries({ ...now, old_style: oldStyleChanges(was, now) })) {
    if (was[name as keyof InstrumentValues] === value || value === null) continue;
    if (value === "") clear.push(name);
    else changed[name] = value;
  }
  return clear.length ? { ...changed, clear } : changed;
}

/** Of the dates as written, those that the user changed: the others stay as they are by then. Null for none. */
function oldStyleChanges({ old_style: was }: InstrumentValues, { old_style: now }: InstrumentValues) {
  if (!was || !now) return now;
  const changed = DATES.filter((name) => now[name] && keptText(was[name]) !== keptText(now[name]));
  return changed.length ? Object.fromEntries(changed.map((name) => [name, now[name]])) : null;
}

/** "1699/00" and "1699/1700" are one year. */
const keptText = (date: unknown): string => Chain.parseOldStyle(date)?.text ?? textOf(date);
