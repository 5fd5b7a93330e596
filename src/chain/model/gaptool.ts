/** The agent's gap tool, where the chain runs beside it; in the page there is none. */
import type { ChainDoc, EventRecord, Fields, RecitalFound } from "../types";

export interface GapTool {
  ownRecitals(
    file: string | null,
    doc: ChainDoc,
    lineId: string,
    heldId: string,
    options: { text: string[] },
  ): RecitalFound[];
  ownWords?(file: string | null, doc: ChainDoc, eventIds: string[], options: Fields): unknown[];
  quoteInTexts?(texts: readonly unknown[], quote: string): boolean;
  analyze?(file: string, options: { text: string[]; doc: ChainDoc }): { exceptions: Fields[]; target_lines: string[] };
  eventKeys?(event: EventRecord): string[];
  findCitations?(text: string): { key: string }[];
  deedTexts?(file: string, options: { text: string[] }): { events: Record<string, Fields[]> };
}

export function skillGaps(): GapTool | null {
  throw new Error("not built yet");
}
