/** Lots whose deeds put their land on both sides of one street: a deed may have been filed on the wrong lot. */
import type { Direction, EventNode, LineNode, SideMeeting } from "../../types";
import { OPPOSITE } from "../places/directions";
import { lotSides, lotSideWords } from "../places/lot-sides";
import { type MeetingSearch, ruleOutCommand } from "./search";

/** One at most for each lot: against the lot's own side first, then between two of its deeds. */
export function sideMeetings(search: MeetingSearch): SideMeeting[] {
  const againstLot = search.lots.flatMap((lot) => againstOwnSide(search, lot) ?? []);
  const listed = new Set(againstLot.map(({ line }) => line));
  const others = search.lots.filter(({ id }) => !listed.has(id));
  return [...againstLot, ...others.flatMap((lot) => betweenDeeds(search, lot) ?? [])];
}

function againstOwnSide({ land, isSettled }: MeetingSearch, lot: LineNode): SideMeeting | null {
  const own = lotSides(lot.src);
  if (own.size === 0) return null;
  for (const event of lot.events) {
    if (event.src.status === "missing") continue;
    const { sides, names } = land(event);
    const across = [...sides].find(([street, side]) => own.get(street)?.side === OPPOSITE[side]);
    if (!across || isSettled(lot, event)) continue;
    const [key, side] = across;
    const { side: lotSide, source, name } = own.get(key)!;
    const street = names.get(key) ?? name;
    return {
      ...sideMeeting(lot, street, [event.id]),
      lot_side: { side: lotSide, source },
      rule_out: ruleOutCommand(lot.id, event.id),
      why: lotSideWords({ event: event.id, side, street, lot_side: lotSide, source }, lot.id),
    };
  }
  return null;
}

function betweenDeeds({ land, isSettled }: MeetingSearch, lot: LineNode): SideMeeting | null {
  const first = new Map<string, { event: EventNode; side: Direction }>();
  for (const event of lot.events) {
    const { sides, names } = land(event);
    for (const [key, side] of sides) {
      const earlier = first.get(key);
      if (!earlier) first.set(key, { event, side });
      if (earlier?.side !== OPPOSITE[side] || isSettled(lot, earlier.event) || isSettled(lot, event)) continue;
      const street = names.get(key) ?? key;
      return {
        ...sideMeeting(lot, street, [earlier.event.id, event.id]),
        rule_out: ruleOutCommand(lot.id, event.id),
        why: `${earlier.event.id} puts ${lot.id}'s land on the ${earlier.side} side of ${street}, ${event.id} on the ${side} side`,
      };
    }
  }
  return null;
}

function sideMeeting({ id }: LineNode, street: string, events: string[]): Omit<SideMeeting, "rule_out" | "why"> {
  return { kind: "side", holds: false, line: id, lines: [id], street, events };
}
