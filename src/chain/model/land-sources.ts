/** Where lots' land came from, read from the document itself: a chain with errors has no graph to ask. */
import { isRecord } from "../../base";
import type { ChainDoc } from "../types";
import { remembered } from "./groups";
import { list, textOf } from "./text";

/** For many lots of one document: the lot and every lot that its land came from. */
export function landReader(doc: ChainDoc): (lineId: unknown) => ReadonlySet<string> {
  const sources = new Map<string, string>();
  for (const line of list(doc?.lines)) {
    if (isRecord(line) && !sources.has(textOf(line.id))) sources.set(textOf(line.id), textOf(line.from));
  }
  return remembered((lineId) => {
    const land = new Set<string>();
    for (let id = textOf(lineId); id && !land.has(id); id = sources.get(id) ?? "") land.add(id);
    return land;
  });
}
