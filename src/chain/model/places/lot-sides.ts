/** A lot's own side of each of its streets, as a map or card shows it, against what its deeds say. */
import { isRecord } from "../../../base";
import type { ChainDoc, Direction, LineRecord, SideConflict } from "../../types";
import { list, textOf } from "../text";
import { isDirection, OPPOSITE } from "./directions";
import { streetIn } from "./street-names";
import { deedWords, whereLand } from "./streets";

/** Where a lot's side can be read. */
export const LOT_SIDE_SOURCES = ["gis", "tax map", "card"] as const;

export interface OwnSide {
  side: Direction;
  source: string;
  name: string;
}

/** The key of the street that a side's text names; empty where it names none. */
export function lotSideStreet(street: unknown): string {
  return streetIn(street)?.key ?? "";
}

/** What keeps a recorded side from being read, in words; empty when nothing does. */
export function lotSideProblem(side: unknown): string {
  if (!isRecord(side)) return `A lot's side should be { "street", "side", "source" }; it is ignored.`;
  if (!isDirection(side.side)) {
    return `Its side "${textOf(side.side)}" isn't east, west, north or south; it is ignored.`;
  }
  if (!lotSideStreet(side.street)) {
    return `Its street "${textOf(side.street)}" isn't a street's name ("Oak Road"); it is ignored.`;
  }
  return "";
}

/** By street key. The side written last stands. */
export function lotSides(line: LineRecord | null | undefined): Map<string, OwnSide> {
  const sides = new Map<string, OwnSide>();
  for (const entry of list(line?.sides)) {
    if (lotSideProblem(entry)) continue;
    const { key, name } = streetIn(entry.street)!;
    sides.set(key, { side: entry.side, source: textOf(entry.source), name });
  }
  return sides;
}

/** The lot's deeds whose words put their land across the street from the lot. */
export function lotSideConflicts(doc: ChainDoc, lineId: string): SideConflict[] {
  const own = lotSides(list(doc.lines).find((line) => isRecord(line) && line.id === lineId));
  if (own.size === 0) return [];
  const conflicts: SideConflict[] = [];
  for (const event of list(doc.events)) {
    if (!isRecord(event) || event.line !== lineId || event.status === "missing") continue;
    for (const [street, side] of whereLand(deedWords(event)).sides) {
      const lot = own.get(street);
      if (lot?.side !== OPPOSITE[side]) continue;
      conflicts.push({ event: event.id, street: lot.name, side, lot_side: lot.side, source: lot.source });
      break;
    }
  }
  return conflicts;
}

export function lotSideWords({ event, side, street, lot_side, source }: SideConflict, lineId: string): string {
  const from = source === "gis" ? "GIS" : source || "own record";
  return `${event} puts its land on the ${side} side of ${street}, and lot ${lineId} is on the ${lot_side} side (its ${from})`;
}
