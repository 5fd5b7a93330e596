import type { EventRecord } from "../../chain/types";

/** "Book 100, page 10", "Docket 7", or nothing. */
export function referenceOf({ instrument = {} }: Pick<EventRecord, "instrument">): string {
  const { book, page, docket } = instrument;
  if (book && page) return `Book ${book}, page ${page}`;
  return docket ? `Docket ${docket}` : "";
}

export const typeOf = ({ instrument, kind }: EventRecord): string => instrument?.type || kind || "deed";

/** Who conveys to whom. */
export const partiesOf = ({ grantor, grantee }: EventRecord): string => `${grantor || "?"} → ${grantee || "?"}`;
