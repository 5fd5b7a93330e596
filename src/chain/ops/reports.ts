/** The chain as lines of text, and the short labels of its lots. */
import type { ChainDoc, ChainGraph, EventSummary, LogEntry, LotRef } from "../types";

export const BOOK_PAGE_RE: RegExp = /(?!)/;

export function formatEvent(event: EventSummary): string {
  throw new Error("not built yet");
}

export function logText(graph: ChainGraph, lineId: string, entries: readonly LogEntry[]): string {
  throw new Error("not built yet");
}

export function lotRef(lot: { id?: unknown; name?: unknown }): LotRef | null {
  throw new Error("not built yet");
}

export function lineLot(lot: { id?: unknown; name?: unknown }): string | null {
  throw new Error("not built yet");
}

export function shortName(lot: { id?: unknown; name?: unknown }): string {
  throw new Error("not built yet");
}

export function lineLabels(graph: ChainGraph): Map<string, string> {
  throw new Error("not built yet");
}

export function membersLabel(
  graph: ChainGraph,
  members: readonly string[],
  label: string,
  labels?: Map<string, string>,
): string {
  throw new Error("not built yet");
}

export function cutText(text: string, fits: (text: string) => boolean): string {
  throw new Error("not built yet");
}

export function splitAtError(doc: ChainDoc, eventId: string, change: string, toLine?: string): void {
  throw new Error("not built yet");
}
