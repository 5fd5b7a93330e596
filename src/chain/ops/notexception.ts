/** The owner's word that what a deed seems to except is no exception. */
import type { ChainDoc, Change, ChangeFields } from "../types";

export function notException(doc: ChainDoc, fields: ChangeFields): Change {
  throw new Error("not built yet");
}
