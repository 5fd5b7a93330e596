/**
 * Lots held in undivided shares. A deed that divides a lot opens a lane for each holder; each share then has its own line
 * of owners, until a deed conveys the whole lot again.
 */
import { isRecord } from "../../../base";
import type {
  ChainGraph,
  EventNode,
  EventRecord,
  HeldShare,
  LineNode,
  Share,
  ShareLane,
  VestedOwner,
} from "../../types";
import { nameLikeness, type ReadParty, readParty, sameName } from "../parties/parties";
import { textOf } from "../text";
import { addShare, mulShare, parseShare, sharesOf } from "./shares";

export { conveysNoLand, gatheredShares, isTaking, partSales } from "./part-sales";

const WHOLE: Share = [1, 1];

export function shareLanes(graph: ChainGraph, read: ReadParty = readParty): void {
  for (const line of graph.lines.values()) {
    // Few lots are ever divided, and until a deed names shares there is nothing to follow.
    if (line.events.some((event) => event.src.shares)) followShares(line, read);
  }
}

function followShares(line: LineNode, read: ReadParty): void {
  let standing: ShareLane[] = [];
  for (const event of line.events) {
    const holders = sharesOf(event.src);
    const division = holders && holders.length > 1 ? holders : null;
    const conveyed = standing.length > 0 ? conveyedLanes(standing, event.src, read) : [];

    if (standing.length > 0 && conveyed.length === 0 && !event.src.grantor && !event.src.grantee) {
      // A recorded plan, say: it changes no owner.
      putOn(standing[0]!, event);
      continue;
    }
    if (conveyed.length === 0 || conveyed.length === standing.length) {
      for (const lane of standing) lane.end = { event, how: "reunited" };
      if (standing.length > 0) event.reunites = standing;
      standing = division ? openLanes(line, division, WHOLE, event, null) : [];
      continue;
    }
    const lane = conveyed.length > 1 ? joinLanes(line, conveyed, event) : conveyed[0]!;
    if (conveyed.length > 1) standing = replace(standing, conveyed, [lane]);
    putOn(lane, event);
    if (division) {
      lane.end = { event, how: "divided" };
      standing = replace(standing, [lane], openLanes(line, division, lane.share, event, lane));
    }
  }
}

function putOn(lane: ShareLane, event: EventNode): void {
  event.lane = lane;
  lane.events.push(event);
}

function openLanes(
  line: LineNode,
  holders: readonly HeldShare[],
  base: Share,
  start: EventNode,
  parent: ShareLane | null,
): ShareLane[] {
  start.opens = holders.map(({ name, share }) => newLane(line, name, mulShare(base, share), start, parent, null));
  return start.opens;
}

function joinLanes(line: LineNode, lanes: ShareLane[], event: EventNode): ShareLane {
  for (const lane of lanes) lane.end = { event, how: "joined" };
  event.joins = lanes;
  const share = lanes.map((lane) => lane.share).reduce(addShare);
  return newLane(line, textOf(event.src.grantee), share, event, null, lanes);
}

function newLane(
  line: LineNode,
  holder: string,
  share: Share,
  start: EventNode,
  parent: ShareLane | null,
  from: ShareLane[] | null,
): ShareLane {
  const id = `${line.id}~${line.lanes.length + 1}`;
  const lane: ShareLane = { id, line: line.id, holder, share, start, parent, from, events: [], end: null };
  line.lanes.push(lane);
  return lane;
}

/** The new lanes take the place of the first old one, so that the shares keep their order. */
function replace(standing: ShareLane[], old: readonly ShareLane[], lanes: readonly ShareLane[]): ShareLane[] {
  return standing.flatMap((lane) => (lane === old[0] ? lanes : old.includes(lane) ? [] : lane));
}

/** Which shares a deed conveys: as its interest says, else by its grantor. None found means the whole lot. */
function conveyedLanes(standing: readonly ShareLane[], deed: EventRecord, read: ReadParty): ShareLane[] {
  const holderOf = new Map(standing.map((lane) => [lane, laneHolder(lane).name]));
  const heldBy = (name: string) => standing.filter((lane) => sameName(holderOf.get(lane), name, read));

  const interest: unknown = deed.interest;
  const holder = isRecord(interest) ? interest.holder : interest;
  if (typeof holder === "string" && holder.trim()) {
    const lanes = heldBy(holder);
    const share = isRecord(interest) && lanes.length > 1 ? parseShare(interest.share) : null;
    const exact = share && lanes.find((lane) => lane.share[0] === share[0] && lane.share[1] === share[1]);
    if (exact) return [exact];
    if (lanes.length > 0) return lanes;
  }

  const grantor = textOf(deed.grantor);
  if (!grantor) return [];
  const own = heldBy(grantor);
  if (own.length > 0) return own;

  const grantors = read(grantor).people;
  if (grantors.length > 1) {
    const isGrantor = (names: string[]) => grantors.some((person) => person.some((name) => names.includes(name)));
    const theirs = standing.filter((lane) => {
      const holders = read(holderOf.get(lane)).people;
      return holders.length > 0 && holders.every(isGrantor);
    });
    if (theirs.length > 0) return theirs;
  }

  // A holder written another way, or one who conveys through an estate or a family company.
  const alike = standing.map((lane) => nameLikeness(holderOf.get(lane), grantor, read));
  for (const likeness of ["close", "related"]) {
    const lanes = standing.filter((_, at) => alike[at] === likeness);
    if (lanes.length === 1) return lanes;
  }
  return [];
}

/** Who holds a share just before an instrument, or now. */
export function laneHolder(
  lane: ShareLane,
  before?: { key: number; seq: number } | null,
): VestedOwner & { event: EventNode } {
  for (let at = lane.events.length - 1; at >= 0; at--) {
    const event = lane.events[at]!;
    const earlier = !before || event.key < before.key || (event.key === before.key && event.seq < before.seq);
    if (earlier && event.src.grantee) return { node: `after:${event.id}`, name: textOf(event.src.grantee), event };
  }
  return { node: `after:${lane.start.id}`, name: lane.holder, event: lane.start };
}

/** The shares that stand once every deed dated on or before the key has taken effect. */
export function lanesAt(line: LineNode, key: number): ShareLane[] {
  return (line.lanes ?? []).filter((lane) => lane.start.key <= key && !(lane.end && lane.end.event.key <= key));
}
