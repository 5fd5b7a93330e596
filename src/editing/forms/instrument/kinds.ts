/** What the Instrument menu offers, and what each choice writes on an instrument. */
import { Chain, movesLand, textOf } from "../../../chain";
import type { EventRecord } from "../../../chain/types";

/** The user types what it is. */
export const OTHER = "__other";
/** A deed whose type isn't recorded. */
const UNTYPED = "__deed";

export const kindOptions = () => [
  ...Chain.INSTRUMENT_CODES.map(({ code, label }) => ({ value: code, label: `${label} (${code})` })),
  { value: UNTYPED, label: "Deed, type not recorded" },
  { value: OTHER, label: "Something else (type it)" },
];

/** What a choice writes; `typed` is what the user typed for `OTHER`. */
export function writtenBy(choice: string, typed: string): { kind: string; type: string } {
  const row = Chain.INSTRUMENT_CODES.find(({ code }) => code === choice);
  if (!row) {
    const type = choice === OTHER ? typed : "";
    return { kind: isDrawing(type) ? "plan" : "deed", type };
  }
  return { kind: row.kind ?? "deed", type: row.label.replace(/ \(.*\)$/, "") };
}

/** "Plat", "Boundary survey": nobody signs such a paper to anybody. A "Deed with plan" is a deed. */
const isDrawing = (type: string): boolean =>
  /\b(plan|plat|replat|survey|map)\b/i.test(type) && !movesLand({ instrument: { type } } as EventRecord);

/** The choice that a form begins with: the instrument's own, else the one that the form asks for. */
export function firstChoice(event: EventRecord | null, code = "W"): string {
  if (!event?.instrument && !event?.kind) return code;
  const { code: known } = Chain.instrumentCode(event);
  if (known) return known;
  if (textOf(event.instrument?.type)) return OTHER;
  return event.kind ? UNTYPED : code;
}
