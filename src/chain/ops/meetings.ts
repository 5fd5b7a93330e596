/** Changes that settle where lots meet. */
import type { ChainDoc, Change, ChangeFields } from "../types";

/**
 * Throws on every call, before it reads the document or the fields, so a caller gets no Change and
 * the chain it passed in stays as it was. The other operations here do the same.
 */
export function rebase(doc: ChainDoc, fields: ChangeFields): Change {
  throw new Error("not built yet");
}

export function ruleOut(doc: ChainDoc, fields: ChangeFields): Change {
  throw new Error("not built yet");
}

export function park(doc: ChainDoc, fields: ChangeFields): Change {
  throw new Error("not built yet");
}

export function setAside(doc: ChainDoc, fields: ChangeFields): Change {
  throw new Error("not built yet");
}

export function reopenMeeting(doc: ChainDoc, fields: ChangeFields): Change {
  throw new Error("not built yet");
}

export function join(doc: ChainDoc, fields: ChangeFields): Change {
  throw new Error("not built yet");
}
