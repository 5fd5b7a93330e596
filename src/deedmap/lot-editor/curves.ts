import { areaOf, signedArea } from "../../geometry";
import { CHORD } from "../../geometry/deeds";
import { once } from "../live";
import { edgeKey } from "../lots/lotmodel";
import type { BoundaryLine, Feet } from "../types";
import { parseCalls } from "./traverse/calls";

/** What an outline encloses. */
export interface Land {
  /** In square feet, with the land between its curves and their chords. Null where its sides cross. */
  sqft(): number | null;
  /** One of its curves counts as the straight line that it is drawn as: its deed doesn't tell how it turns. */
  isStraightened(): boolean;
}

export function landIn(
  outline: () => readonly Feet[],
  corners: readonly string[],
  edges: ReadonlyMap<string, BoundaryLine>,
): Land {
  const turns = once(() => turnsOf(corners, edges)); // the map asks at every frame
  return {
    sqft: () => areaWithin(outline(), turns()),
    isStraightened: () => [...turns().values()].includes(0),
  };
}

/** Of the sides that are curves, by how many radians each turns to the right, by the corner that it leaves from. 0: nobody tells. */
type Turns = ReadonlyMap<number, number>;

const wordsOf = (line: BoundaryLine) => line.why?.split(` (${CHORD}`)[0] ?? "";

function turnsOf(corners: readonly string[], edges: ReadonlyMap<string, BoundaryLine>): Turns {
  const turns = new Map<number, number>();
  const sides = corners.map((id, i) => edges.get(edgeKey(id, corners[(i + 1) % corners.length]!)));
  for (const [i, line] of sides.entries()) {
    if (!line?.why?.includes(CHORD)) continue;
    const before = [sides.at(i - 1), sides[(i + 1) % sides.length]].find((other) => other?.to === line.from);
    const call = parseCalls(`${before ? wordsOf(before) : ""}\n${wordsOf(line)}`).at(-1);
    const { by = 0, side = 0 } = (call && ("gives" in call ? call.gives?.bend : "bend" in call && call.bend)) || {};
    turns.set(i, ((line.from === corners[i] ? 1 : -1) * side * by * Math.PI) / 180);
  }
  return turns;
}

function areaWithin(outline: readonly Feet[], turns: Turns): number | null {
  if (areaOf(outline) === null) return null;
  let area = signedArea(outline);
  for (const [i, turn] of turns) {
    if (!turn) continue;
    const [[e, n], [toE, toN]] = [outline[i]!, outline[(i + 1) % outline.length]!];
    const radius = Math.hypot(toE - e, toN - n) / 2 / Math.sin(turn / 2);
    area -= (radius ** 2 / 2) * (turn - Math.sin(turn)); // one that turns right lies to the left of its chord
  }
  return Math.abs(area);
}
