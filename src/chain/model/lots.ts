/*
 * Finds a lot's line by id and throws when there is none.
 */
import type { ChainGraph, LineNode } from "../types";

export function lineOf(graph: ChainGraph, lineId: string): LineNode {
  const line = graph.lines.get(lineId);
  if (!line) throw new Error(`No line "${lineId}".`);
  return line;
}
