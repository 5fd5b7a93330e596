/** Changes to instruments: added, split off, merged, amended, removed. */
import type { ChainDoc, Change, ChangeFields } from "../types";

export function init(fields: ChangeFields): Change {
  throw new Error("not built yet");
}

export function target(doc: ChainDoc, fields: ChangeFields): Change {
  throw new Error("not built yet");
}

export function add(doc: ChainDoc, fields: ChangeFields): Change {
  throw new Error("not built yet");
}

export function split(doc: ChainDoc, fields: ChangeFields): Change {
  throw new Error("not built yet");
}

export function merge(doc: ChainDoc, fields: ChangeFields): Change {
  throw new Error("not built yet");
}

export function amend(doc: ChainDoc, fields: ChangeFields): Change {
  throw new Error("not built yet");
}

export function order(doc: ChainDoc, fields: ChangeFields): Change {
  throw new Error("not built yet");
}

export function remove(doc: ChainDoc, fields: ChangeFields): Change {
  throw new Error("not built yet");
}
