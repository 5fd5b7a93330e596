/** Who could convey by an instrument: the owner just before it, the holders of its shares, the owners of lots it merges. */
import type { ChainGraph, EventNode, OwnerNode, ShareLane, VestedOwner } from "../../types";
import { type ReadParty, readParty, sameName } from "../parties/parties";
import { countUpTo, eventBefore } from "../rows";
import { textOf } from "../text";
import { laneHolder } from "./lanes";

export { INSTRUMENT_CODES, instrumentCode } from "../instrument-codes";
export { displayOrder, passedWhole } from "./display-order";
export { branch, log } from "./history";
export {
  checkout,
  diff,
  lineOf,
  lotTitle,
  lotTitles,
  members,
  membersKey,
  standingLot,
} from "./standing";

/** The instrument the land was held by just before another. */
export function previousEvent(graph: ChainGraph, event: EventNode): EventNode | null {
  const { lane, reunites } = event;
  if (lane) {
    const before = eventBefore(lane.events, event);
    return before ?? (lane.from ? latestHolding(lane.from, event) : lane.start);
  }
  if (reunites) return latestHolding(reunites, event);
  const line = graph.lines.get(event.line)!;
  return eventBefore(line.events, event) ?? line.fork;
}

/** Whoever compares many passes one `partyReader()` along. */
export function vestedOwners(graph: ChainGraph, event: EventNode, read: ReadParty = readParty): VestedOwner[] {
  const before = previousEvent(graph, event);
  const lanes = conveyedLanes(event);
  const owners: VestedOwner[] = [];
  if (lanes.length === 0 && before) owners.push(granteeOf(before));
  const holders = lanes.map((lane) => laneHolder(lane, event));
  if (lanes.length > 1) {
    owners.push({
      node: `after:${before!.id}`,
      name: namedTogether(
        holders.map((holder) => holder.name),
        read,
      ),
    });
  }
  for (const { node, name } of holders) owners.push({ node, name });
  for (const merged of event.merges) {
    const events = graph.lines.get(merged)?.events ?? [];
    let at = countUpTo(events, event.key) - 1;
    if (events[at] === event) at--;
    const before = events[at];
    if (before) owners.push(granteeOf(before));
  }
  return owners;
}

/** The owner an instrument's grantor stands for, else whoever held the land. */
export function grantorOf(graph: ChainGraph, event: EventNode, read: ReadParty = readParty): VestedOwner | null {
  const owners = vestedOwners(graph, event, read);
  return owners.find(({ name }) => sameName(name, event.src.grantor, read)) ?? owners[0] ?? null;
}

export function partyNode(graph: ChainGraph, eventId: string, role: string): OwnerNode | null {
  const event = graph.events.get(eventId);
  if (event && role === "grantee") return `after:${eventId}`;
  if (event && role === "grantor") return grantorOf(graph, event)?.node ?? `before:${eventId}`;
  return null;
}

function conveyedLanes({ lane, reunites, joins }: EventNode): readonly ShareLane[] {
  if (lane) return joins ?? [lane];
  return reunites ?? [];
}

const granteeOf = ({ id, src }: EventNode): VestedOwner => ({ node: `after:${id}`, name: textOf(src.grantee) });

function latestHolding(lanes: readonly ShareLane[], event: EventNode): EventNode {
  return lanes
    .map((lane) => laneHolder(lane, event).event)
    .reduce((latest, held) => (held.seq > latest.seq ? held : latest));
}

function namedTogether(names: readonly string[], read: ReadParty): string {
  const owners: string[] = [];
  for (const name of names) if (name && !owners.some((owner) => sameName(owner, name, read))) owners.push(name);
  return [owners.slice(0, -1).join(", "), ...owners.slice(-1)].filter(Boolean).join(" and ");
}
