import { isRecord, recordOf } from "../base";
/** Reading values of a file that may hold anything: nothing here fails. */

/** Lists and records give no text: turning one into text may fail, or fill the page. */
export const textOf = (value: unknown): string =>
  value === null || value === undefined || typeof value === "object" ? "" : String(value);

export const isGiven = (value: unknown): boolean => value !== null && value !== undefined;

/** A point's or line's id as text; null when it has none. The number 0 is one. */
export const idOf = (value: unknown): string | null =>
  typeof value === "number" || (typeof value === "string" && value !== "") ? String(value) : null;

/** A value for the readers of distances, bearings and variations: a record keeps only fields that have a text. */
export function plain(value: unknown): unknown {
  if (typeof value !== "object" || value === null) return value;
  const { estimate, ...fields } = recordOf(value);
  return { ...plainFields(fields), estimate: isRecord(estimate) ? plainFields(estimate) : textOf(estimate) || null };
}

const plainFields = (record: Record<string, unknown>) =>
  Object.fromEntries(Object.entries(record).filter(([, field]) => typeof field !== "object"));
