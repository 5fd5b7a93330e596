/** Streets, the side of them a lot lies on, and where a deed's words put its land. */
import type {
  ChainDoc,
  ChangeFields,
  Direction,
  EventNode,
  Fields,
  LandPlace,
  LineNode,
  LineRecord,
  LineTie,
  SideConflict,
} from "../types";

export const STREET_RE: RegExp = /(?!)/;

export const STREET_WORD: Readonly<Record<string, string>> = {};

export const OPPOSITE: Readonly<Record<Direction, Direction>> = {
  east: "west",
  west: "east",
  north: "south",
  south: "north",
};

export const LOT_SIDE_SOURCES: readonly string[] = [];

export function streetText(text: unknown): string {
  throw new Error("not built yet");
}

export function streetKey(name: unknown, kind: unknown): string {
  throw new Error("not built yet");
}

export function streetName(name: unknown, kind: unknown): string {
  throw new Error("not built yet");
}

export function lotSideStreet(text: unknown): string {
  throw new Error("not built yet");
}

export function lotSideProblem(side: unknown): string {
  throw new Error("not built yet");
}

export function lotSides(line: LineRecord): Map<string, { side: Direction; source: string; name: string }> {
  throw new Error("not built yet");
}

export function lotSideConflicts(doc: ChainDoc, lineId: string): SideConflict[] {
  throw new Error("not built yet");
}

export function lotSideWords(conflict: SideConflict, lineId: string): string {
  throw new Error("not built yet");
}

export function lineTieOf(fields: ChangeFields): LineTie | null {
  throw new Error("not built yet");
}

export function landConflicts(
  first: EventNode,
  line: LineNode,
  other: LineNode,
  doc: ChainDoc,
): { conflicts: string[]; parity: boolean } {
  throw new Error("not built yet");
}

export function unreadDeed(event: EventNode): boolean {
  throw new Error("not built yet");
}

export function whereLand(text: unknown): LandPlace {
  throw new Error("not built yet");
}

export function landOf(doc: ChainDoc | null, event: { id: string }, text: unknown): LandPlace {
  throw new Error("not built yet");
}

export function useDeedReadings(file?: string | null, options?: Fields): void {
  throw new Error("not built yet");
}
