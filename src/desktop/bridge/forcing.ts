// Plain values in plain forms: what the page hands over is made so before it leaves the page, and again in the app.

/** Empty for what is missing or empty. */
export const text = (value: unknown): string => (value ? String(value) : "");

/** The value's own text, also where it is missing. */
export const textAlways = (value: unknown): string => String(value);

export const isTrue = (value: unknown): boolean => value === true;

export const unlessFalse = (value: unknown): boolean => value !== false;

export const listOf = <T>(value: unknown, most: number, each: (entry: unknown) => T): T[] | null =>
  Array.isArray(value) ? value.slice(0, most).map(each) : null;

export const fieldsOf = (value: unknown): Record<string, unknown> | null =>
  typeof value === "object" && value !== null ? (value as Record<string, unknown>) : null;

export const rectOf = (value: unknown) => {
  const { x, y, w, h } = fieldsOf(value) ?? {};
  return fieldsOf(value) && { x: Number(x), y: Number(y), w: Number(w), h: Number(h) };
};

/** The named fields as texts. */
export const textsOf = (value: unknown, names: readonly string[]): Record<string, string> | null => {
  const fields = fieldsOf(value);
  return fields && Object.fromEntries(names.map((name) => [name, text(fields[name])]));
};

/** What an owner can say a demonstration looks for. */
export const GOAL_KEYS = [
  ...["shape", "book", "page", "instrument", "name", "text"],
  ...["map", "lot", "parcel", "address", "docket"],
] as const;
export const SITE_KEYS = ["name", "state", "county", "towns"] as const;
