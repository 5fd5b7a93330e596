/** Changes to lots and to the research records. */
import type { ChainDoc, Change, ChangeFields, ChangeOptions } from "../types";

export function lineAdd(doc: ChainDoc, fields: ChangeFields): Change {
  throw new Error("not built yet");
}

export function lineNote(doc: ChainDoc, fields: ChangeFields): Change {
  throw new Error("not built yet");
}

export function lineSide(doc: ChainDoc, fields: ChangeFields): Change {
  throw new Error("not built yet");
}

export function lineRename(doc: ChainDoc, fields: ChangeFields, options?: ChangeOptions): Change {
  throw new Error("not built yet");
}

export function lotName(doc: ChainDoc, fields: ChangeFields): Change {
  throw new Error("not built yet");
}

export function record(doc: ChainDoc, fields: ChangeFields): Change {
  throw new Error("not built yet");
}

export function markCurrent(doc: ChainDoc, fields: ChangeFields): Change {
  throw new Error("not built yet");
}

export function lineMove(doc: ChainDoc, fields: ChangeFields): Change {
  throw new Error("not built yet");
}

export function lineEnd(doc: ChainDoc, fields: ChangeFields): Change {
  throw new Error("not built yet");
}

export function lineRemove(doc: ChainDoc, fields: ChangeFields, options?: ChangeOptions): Change {
  throw new Error("not built yet");
}
