/** Title Flow's rows: every owner and every deed, newest first. */
import type { ChainGraph, EventRecord, GrantorMismatch, NameMention, TitleFlow } from "../types";

export const BACK_FROM_PUBLIC: string = "";

export function titleFlow(graph: ChainGraph): TitleFlow {
  throw new Error("not built yet");
}

export function nameMentions(graph: ChainGraph): NameMention[] {
  throw new Error("not built yet");
}

export function flowText(graph: ChainGraph, title?: string): string {
  throw new Error("not built yet");
}

export function likelyReason(named: unknown, vested: unknown): string {
  throw new Error("not built yet");
}

export function swappedParties(event: EventRecord, vested: unknown): boolean {
  throw new Error("not built yet");
}

export function backFromPublic(event: EventRecord, vested: unknown): boolean {
  throw new Error("not built yet");
}

export function forcedSale(event: EventRecord): boolean {
  throw new Error("not built yet");
}

export function partyNames(text: unknown): string[] {
  throw new Error("not built yet");
}

export function mismatchText(mismatch: GrantorMismatch): string[] {
  throw new Error("not built yet");
}
