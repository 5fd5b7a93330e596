/** Changes to linked documents and their annotations, and going back to an earlier revision. */
import type { ChainDoc, Change, ChangeFields, ChangeOptions } from "../types";

export function attach(doc: ChainDoc, fields: ChangeFields): Change {
  throw new Error("not built yet");
}

export function detach(doc: ChainDoc, fields: ChangeFields): Change {
  throw new Error("not built yet");
}

export function annotate(doc: ChainDoc, fields: ChangeFields): Change {
  throw new Error("not built yet");
}

export function unannotate(doc: ChainDoc, fields: ChangeFields): Change {
  throw new Error("not built yet");
}

export function revert(doc: ChainDoc, fields: ChangeFields, options?: ChangeOptions): Change {
  throw new Error("not built yet");
}
