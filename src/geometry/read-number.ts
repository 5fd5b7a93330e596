/** A finite number, or a text that reads wholly as one: both stand in records. */
export function isNum(value: unknown): value is number | string {
  if (typeof value === "string") return value.trim() !== "" && Number.isFinite(Number(value));
  return typeof value === "number" && Number.isFinite(value);
}

/** The number in a record's field, or not a number. */
export const numberOf = (value: unknown): number => (isNum(value) ? Number(value) : Number.NaN);
