/** A lot's history and owners at any date. */
import type {
  Branch,
  ChainDiff,
  ChainGraph,
  EventNode,
  EventRecord,
  EventSummary,
  InstrumentCode,
  LineNode,
  LogEntry,
  OwnerNode,
  StandingLot,
  VestedOwner,
} from "../types";

export const INSTRUMENT_CODES: readonly InstrumentCode[] = [];

export function displayOrder(graph: ChainGraph): string[] {
  throw new Error("not built yet");
}

export function passedWhole(graph: ChainGraph, lineId: string): string | null {
  throw new Error("not built yet");
}

export function members(graph: ChainGraph, lineId: string, key: number): string[] {
  throw new Error("not built yet");
}

export function mergedMembers(graph: ChainGraph, lineId: string, key: number): string[] {
  throw new Error("not built yet");
}

export function checkout(graph: ChainGraph, date: number | string): StandingLot[] {
  throw new Error("not built yet");
}

export function log(graph: ChainGraph, lineId: string): LogEntry[] {
  throw new Error("not built yet");
}

export function diff(graph: ChainGraph, from: number | string, to: number | string): ChainDiff {
  throw new Error("not built yet");
}

export function branch(graph: ChainGraph, lineId: string, until: number): Branch {
  throw new Error("not built yet");
}

export function vestedOwners(graph: ChainGraph, event: EventNode): VestedOwner[] {
  throw new Error("not built yet");
}

export function partyNode(graph: ChainGraph, eventId: string, role: string): OwnerNode | null {
  throw new Error("not built yet");
}

export function previousEvent(graph: ChainGraph, event: EventNode): EventNode | null {
  throw new Error("not built yet");
}

export function grantorOf(graph: ChainGraph, event: EventNode): VestedOwner | null {
  throw new Error("not built yet");
}

export function summary(event: EventNode): EventSummary {
  throw new Error("not built yet");
}

export function instrumentCode(event: EventRecord): { code: string; label: string } {
  throw new Error("not built yet");
}

export function lotTitle(name: unknown, lower?: boolean): string {
  throw new Error("not built yet");
}

export function membersKey(ids: readonly string[]): string {
  throw new Error("not built yet");
}

export function joinedName(graph: ChainGraph, ids: readonly string[]): string | null {
  throw new Error("not built yet");
}

export function label(graph: ChainGraph, ids: readonly string[]): string {
  throw new Error("not built yet");
}

export function lineOf(graph: ChainGraph, lineId: string): LineNode {
  throw new Error("not built yet");
}

export function byLane(graph: ChainGraph): (a: string, b: string) => number {
  throw new Error("not built yet");
}
