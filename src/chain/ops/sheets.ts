/** Title Flow's sheets: one for each run of a lot's title. */
import type { ChainGraph, TitleSheet } from "../types";

export function titleSheets(graph: ChainGraph): TitleSheet[] {
  throw new Error("not built yet");
}

export function sheetsText(graph: ChainGraph, title?: string): string {
  throw new Error("not built yet");
}
