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
    isNew: boolean;
  };
}

export type Reading<B> = { fields: InstrumentValues } | { error: string; el: B };

/** Recorded by docket, where others have a number. */
const BY_DOCKET = ["probate", "court", "will"];
const DATE_WORDS = { date: "date", signed: "signed date", recorded: "recorded date" };
const PARTIES = "Who it is from and to: fill in the grantor and the grantee.";

export const badDate = (what = "date") => `The ${what} must be YYYY, YYYY-MM or YYYY-MM-DD.`;

/** Of one that is edited, an empty value is one that the user emptied, and what was left alone reads as it was stored. */
export function readInstrument<B extends Box>(boxes: InstrumentBoxes<B>): Reading<B> {
  const { values: was, isNew } = boxes.orig;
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

  if (boxes.type.value === OTHER && !typed("other")) return wrong("Type what kind of instrument it is.", "other");

  const shares = typed("shares");
  const read = !shares || (!isNew && shares === was.shares) ? { text: shares } : readShares(shares);
  if ("error" in read) return wrong(read.error, "shares");

  const plain = Object.keys(was).filter((name): name is BoxName => name in boxes);
  const fields: InstrumentValues = {
    ...was,
    ...Object.fromEntries(plain.map((name) => [name, typed(name)])),
    // And what doesn't stand in one box as it is.
    old_style: boxes.oldStyle.checked ? texts : "",
    ...dates,
    ...kindIn(boxes),
    shares: read.text,
    docket: was.docket,
  };
  const docket = typed("docket");
  if (isNew || docket !== (was.docket || was.number)) fields[docketKey(fields)] = docket;

  const needsParties = isNew && Chain.NEEDS_PARTIES.some((needing) => needing === fields.kind);
  if (needsParties && !fields.grantor) return wrong(PARTIES, "grantor");
  if (needsParties && !fields.grantee) return wrong(PARTIES, "grantee");
  return { fields };
}

/** What the Instrument menu says. Left alone, it says what is stored. */
export function kindIn({ type, other, orig }: InstrumentBoxes): Pick<InstrumentValues, "kind" | "type"> {
  const written = writtenBy(type.value, other.value.trim());
  if (orig.isNew || type.value !== orig.code) return written;
  return { kind: orig.values.kind, type: type.value === OTHER ? written.type : orig.values.type };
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
