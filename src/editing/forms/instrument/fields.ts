import { Chain } from "../../../chain";
import type { ChainDoc, EventRecord } from "../../../chain/types";
import { type FormDialog, missing } from "../kit";
import { type Control, setHint, showField } from "../pieces";
import { addBoxes, type Boxes } from "./boxes";
import { OTHER } from "./kinds";
import { leaveOldStyle, newStyle, oldStyleNote } from "./old-style";
import { type InstrumentBoxes, readInstrument } from "./read";
import { DATES, type InstrumentValues, startingTexts, valuesOf } from "./values";

export interface InstrumentFields extends InstrumentBoxes<Control>, Boxes {
  oldStyle: HTMLInputElement;
  /** The date that the Date box means, in the New Style. */
  dateNow(): string;
  /** Asks why the grantor isn't the owner before. Called again when that owner may be another. */
  syncWhy(): void;
}

export interface InstrumentStart {
  /** The chain as the form shows it. */
  doc: ChainDoc;
  date?: string;
  /** The Instrument menu's first choice for a new instrument. */
  code?: string;
  grantor?: string;
  dateWide?: boolean;
  /** Who held the land just before a date. */
  vestedBefore?(date: string): readonly string[];
  /** The user has given another date. */
  onDate?(fields: InstrumentFields): void;
}

/** The fields of an instrument, for every form that records or changes one. */
export function instrumentFields(
  form: HTMLElement,
  grid: HTMLElement,
  event: EventRecord | null,
  start: InstrumentStart,
): InstrumentFields {
  const { doc, dateWide } = start;
  const texts = startingTexts(event, start.code);
  texts.date ||= start.date ?? "";
  texts.grantor ||= start.grantor ?? "";
  const values = valuesOf(event ?? {});
  const { old_style } = values;
  const inNewStyle = DATES.filter((name) => old_style && !old_style[name] && values[name]);

  const fields: InstrumentFields = {
    ...addBoxes(form, grid, { texts, isOldStyle: !!old_style, doc, dateWide }),
    inNewStyle: new Map(inNewStyle.map((name) => [name, values[name]])),
    orig: { code: texts.type, values },
    dateNow: () => newStyle(fields, "date"),
    syncWhy: () => askWhy(fields, start),
  };
  const showOther = () => showField(fields.other, fields.type.value === OTHER);
  fields.type.addEventListener("change", showOther);
  fields.grantor.addEventListener("input", fields.syncWhy);
  followDates(fields, start);
  showOther();
  fields.syncWhy();
  return fields;
}

function askWhy({ grantor, grantor_note, dateNow }: InstrumentFields, { vestedBefore }: InstrumentStart): void {
  const named = grantor.value.trim();
  const owners = named ? (vestedBefore?.(dateNow()) ?? []).filter(Boolean) : [];
  const differs = owners.length > 0 && !owners.some((owner) => Chain.sameName(owner, named));
  showField(grantor_note, differs || !!grantor_note.value.trim());
  setHint(
    grantor_note,
    differs
      ? `The owner before was vested as "${owners[0]}", but this instrument names "${named}". Say why, from the record.`
      : "The grantor now matches the owner before; empty this to remove the note.",
  );
}

/** The date is the signing date until the user gives one; and each date reads in one of two calendars. */
function followDates(fields: InstrumentFields, { onDate }: InstrumentStart): void {
  const { date, signed, recorded, oldStyle, note, syncWhy } = fields;
  let isTyped = !!date.value;
  const dateGiven = () => {
    onDate?.(fields);
    syncWhy();
  };
  const showCalendar = () => {
    note.hidden = !oldStyle.checked;
    note.textContent = oldStyle.checked ? oldStyleNote(fields) : "";
    const example = oldStyle.checked ? "e.g. 1699/1700-02-10" : "YYYY-MM-DD";
    for (const name of DATES) fields[name].setAttribute("placeholder", example);
  };

  date.addEventListener("input", () => {
    isTyped = true;
  });
  date.addEventListener("change", dateGiven);
  for (const box of [signed, recorded]) {
    box.addEventListener("input", () => {
      if (!isTyped) date.value = signed.value || recorded.value;
    });
    box.addEventListener("change", () => {
      if (!isTyped) dateGiven();
    });
  }
  for (const name of DATES) fields[name].addEventListener("input", showCalendar);
  oldStyle.addEventListener("change", () => {
    if (!oldStyle.checked) leaveOldStyle(fields);
    showCalendar();
    syncWhy();
  });
  showCalendar();
}

/** Null: the form says what is wrong in it. */
export function readForm(fields: InstrumentFields, dialog: FormDialog, edit = false): InstrumentValues | null {
  const read = readInstrument(fields, edit);
  if ("fields" in read) return read.fields;
  missing(dialog, read.error, read.el);
  return null;
}
