import { areaOf } from "../../../geometry";
import { type Call, courseOf, isUnread, isVague, type StatedCall, walked } from "../../../geometry/deeds";
import { solve } from "../../../geometry/descdraw/solve";
import type { SolvedLine } from "../../../geometry/types";
import { rounded } from "../../layers/placing/rounding";
import type { Feet } from "../../types";

export { courseOf } from "../../../geometry/deeds";

/** A description walked on the ground: the corners that its calls lead to. */
export interface Traverse {
  /** The first is the start, without a call. */
  points: TraversePoint[];
  /** Which of them is the lot's first corner: not the start where calls lead from there to the lot. */
  first: number;
  /** How many calls give neither bearing nor distance. */
  vague: number;
  /** A side was worked out so that the last call comes back to the start. */
  closed: boolean;
}

export interface TraversePoint {
  at: Feet;
  /** The call that ends here. */
  call?: Call;
  /** Of a description with vague calls: the course it was drawn with, and how that was found. */
  az?: number;
  ft?: number;
  derived?: SolvedLine["derived"];
  /** Its place rests on inference. */
  inferred?: boolean;
}

/** Calls behind one that can't be read wait for it. */
export function travPoints(start: Feet, calls: readonly Call[], close: boolean): Traverse {
  const unread = calls.findIndex(isUnread);
  const used = unread < 0 ? calls : calls.slice(0, unread);
  const first = used.filter((call) => "leads" in call).length;
  if (used.some(isVague)) return { ...solved(start, used, first, close), first };
  const corners = walked(start, used as readonly StatedCall[]);
  const points = corners.map(([e, n], i) =>
    i ? { at: [rounded(e), rounded(n)] as Feet, call: used[i - 1]! } : { at: start },
  );
  return { points, first, vague: 0, closed: used.some((call) => "solved" in call) };
}

function solved(start: Feet, calls: readonly Call[], first: number, close: boolean): Omit<Traverse, "first"> {
  const sides = calls.slice(first);
  const closes = close && sides.length >= 3;
  const vague = calls.flatMap((call, i) => (isVague(call) ? i : []));
  // The others tell a single one in full: at 45° exactly, "northeasterly to a stake" would bend another side to close the lot.
  const isOnly = closes && vague.length === 1;
  const drawing = solve(descriptionOf(calls, first, { closes, isOnly }), { foot: "ft" });
  const corners = new Map(drawing.points.map((point) => [point.id, point]));
  const points: TraversePoint[] = [{ at: start }];
  for (const [i, call] of calls.entries()) {
    const line = drawing.lines[i]!;
    const corner = corners.get(line.to);
    if (!corner || corner.e === null || corner.n === null) break;
    const at: Feet = [rounded(start[0] + corner.e), rounded(start[1] + corner.n)];
    const step = courseOf(points.at(-1)!.at, at);
    points.push({
      at,
      call,
      az: line.bearing.working ?? step.az,
      ft: line.distance.working ?? step.ft,
      derived: line.derived ?? (isVague(call) ? "inferred" : null),
      inferred: corner.provisional || (i >= vague[0]! && i < vague.at(-1)!),
    });
  }
  return { points, vague: vague.length, closed: closes && points.length > calls.length };
}

/** How far a lot's last corner lies from its first, as a part of its length. */
export function missed({ points, first, vague }: Traverse): number {
  const length = points.slice(first + 1).reduce((sum, { at }, i) => sum + courseOf(points[first + i]!.at, at).ft, 0);
  return vague ? 0 : courseOf(points[first]!.at, points.at(-1)!.at).ft / length;
}

/** Whether the deed doesn't tell the side that ends at a point in full, or not where it begins. */
export const isGuessed = (points: readonly TraversePoint[], i: number): boolean =>
  isVague(points[i]!.call ?? null) || !!points[i]!.inferred || !!points[i - 1]!.inferred;

/** "East 60 feet; north to the alley; west by the alley; south to the beginning" comes out as a square, and one side with its neighbours as a line. */
export function sizeGuessed({ points, first, closed }: Traverse): string {
  const isTold =
    points.every(({ derived }) => derived !== "fallback") && areaOf(points.slice(first).map(({ at }) => at))! > 1;
  return !closed || isTold ? "" : " No length tells how large the lot is: its size is made up.";
}

/** The calls as a deed drawing. Their azimuths are turned already, and their lengths are map feet. */
function descriptionOf(
  calls: readonly Call[],
  first: number,
  { closes, isOnly }: { closes: boolean; isOnly: boolean },
): object {
  const lines = calls.map((call, i) => ({
    id: `c${i}`,
    from: `p${i}`,
    to: closes && i === calls.length - 1 ? `p${first}` : `p${i + 1}`,
    call: statement(call, isOnly),
  }));
  return {
    descdraw: "0.2",
    units: "ft",
    start: "p0",
    points: Array.from({ length: calls.length + (closes ? 0 : 1) }, (_, i) => ({ id: `p${i}` })),
    lines,
    figures: closes ? [{ id: "lot", closed: true, lines: lines.slice(first).map(({ id }) => id) }] : [],
  };
}

function statement(call: Call, isOnly: boolean): object {
  const unknown = { status: "unknown" };
  if (isVague(call))
    return { text: call.text, bearing: call.dir && !isOnly ? { az: call.az } : unknown, distance: unknown };
  const { text, az, ft } = call as StatedCall;
  return { text, bearing: { az }, distance: { value: ft, unit: "ft" } };
}
