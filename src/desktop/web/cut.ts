/** A text from outside on one line and at most so long; empty for what is no text. */
export const cut = (value: unknown, most: number): string =>
  typeof value !== "string"
    ? ""
    : value
        .replace(/[\x00-\x1f\x7f]+/g, " ")
        .replace(/\s+/g, " ")
        .trim()
        .slice(0, most);
