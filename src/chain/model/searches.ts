/** Searches of the registry, recitals and explanations: what each closes. */
import type {
  ChainDoc,
  EventRecord,
  ExplanationRecord,
  Fields,
  SearchContext,
  SearchRecord,
  SearchState,
} from "../types";

export const SEARCH_DIRECTIONS: readonly string[] = [];

export const SEARCH_INDEXES: readonly string[] = [];

export const EXPLAIN_CAUSES: readonly string[] = [];

export const SEARCH_KEYS: readonly string[] = [];

export const RECITAL_KEYS: readonly string[] = [];

export const EXPLANATION_KEYS: readonly string[] = [];

export const NEED_RECORDS_FROM: string = "";

export const RECORDS_FROM_SOURCE: RegExp = /(?!)/;

export function partyList(value: unknown): string[] {
  throw new Error("not built yet");
}

export function partiesOf(event: EventRecord, field: string): string[] {
  throw new Error("not built yet");
}

export function quotedParts(text: unknown): string[] {
  throw new Error("not built yet");
}

export function searchFieldsProblem(search: Fields): string {
  throw new Error("not built yet");
}

export function searchProblem(search: Fields, doc: ChainDoc): string {
  throw new Error("not built yet");
}

export function familyWords(name: unknown): string[] {
  throw new Error("not built yet");
}

export function familyWord(name: unknown): string | null {
  throw new Error("not built yet");
}

export function nameSearchedIs(searched: unknown, party: unknown): boolean {
  throw new Error("not built yet");
}

export function searchCloses(search: SearchRecord, context?: SearchContext | number | null): string {
  throw new Error("not built yet");
}

export function searchFor(doc: ChainDoc, about: string, direction: string): SearchRecord | null {
  throw new Error("not built yet");
}

export function searchDone(
  doc: ChainDoc,
  about: string,
  direction: string,
  context?: SearchContext | number | null,
): SearchState {
  throw new Error("not built yet");
}

export function searchNeed(search: SearchRecord, context?: SearchContext | number | null): string {
  throw new Error("not built yet");
}

export function searchBackDone(doc: ChainDoc, event: EventRecord): SearchState {
  throw new Error("not built yet");
}

export function searchForwardDone(doc: ChainDoc, event: EventRecord): SearchState {
  throw new Error("not built yet");
}

export function lotSearchFrom(doc: ChainDoc, lineId: string): number | null {
  throw new Error("not built yet");
}

export function recitalProblem(recital: Fields, doc: ChainDoc): string {
  throw new Error("not built yet");
}

export function explanationProblem(explanation: Fields, doc: ChainDoc): string {
  throw new Error("not built yet");
}

export function explanationCloses(explanation: ExplanationRecord, doc: ChainDoc): string {
  throw new Error("not built yet");
}

export function explanationFor(doc: ChainDoc, eventId: string): ExplanationRecord | null {
  throw new Error("not built yet");
}
