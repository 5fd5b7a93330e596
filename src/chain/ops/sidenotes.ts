/** Changes to side notes: instruments that pass no land. */
import type { ChainDoc, Change, ChangeFields } from "../types";

export function aside(doc: ChainDoc, fields: ChangeFields): Change {
  throw new Error("not built yet");
}

export function unaside(doc: ChainDoc, fields: ChangeFields): Change {
  throw new Error("not built yet");
}

export function asideFile(doc: ChainDoc, fields: ChangeFields): Change {
  throw new Error("not built yet");
}

export function asideAttach(doc: ChainDoc, fields: ChangeFields): Change {
  throw new Error("not built yet");
}
