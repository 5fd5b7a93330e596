/** What the agent's filing tools ask before they change a chain. */
import type { ChainDoc, DocumentEntry, EventRecord, Fields } from "../types";

export function exceptionTaken(before: ChainDoc, after: ChainDoc, options: Fields): string | null {
  throw new Error("not built yet");
}

export function originProblem(
  doc: ChainDoc,
  lineId: string,
  placed: unknown,
  file?: string | null,
  date?: unknown,
): string | null {
  throw new Error("not built yet");
}

export function oldestDeedOn(doc: ChainDoc, lineId: string): EventRecord | null {
  throw new Error("not built yet");
}

export function pickDocument(event: EventRecord, which?: unknown): DocumentEntry {
  throw new Error("not built yet");
}
