import { live, once } from "../../live";
import { distToSeg, type Near } from "../../near";
import type { LotScene, SceneLine, SceneMonument } from "../../types";
import { widened } from "../../view/things";
import { apply, inverse, type Matrix } from "../../view/transform";
import type { ReferenceModel } from "./model";
import { MARGIN_PX } from "./painting";

/**
 * What a reference layer shows in a frame. Its features are listed when somebody asks for the list: a frame of a moving
 * map has no time to describe a town's every corner, and the pointer needs one at most.
 */
export function referenceScene(
  layer: string,
  model: ReferenceModel,
  toCanvas: Matrix,
  { w, h }: { w: number; h: number },
): LotScene {
  const { u, v, from, to } = model;
  const area = widened({ x0: 0, y0: 0, x1: w, y1: h }, MARGIN_PX);
  const spot = (i: number) => apply(toCanvas, u[i]!, v[i]!);
  const within = ([x, y]: readonly [number, number]) => x >= area.x0 && x <= area.x1 && y >= area.y0 && y <= area.y1;

  function monumentAt(i: number): SceneMonument {
    const { id, name, kind, certainty } = model.monuments[i]!;
    const [x, y] = spot(i);
    return { id, name: name || id, kind: kind || "", certainty: certainty || "certain", x, y };
  }

  function lineAt(i: number): SceneLine {
    const { id, name = "", certainty, why = "" } = model.lines[i]!;
    return { id, name, certainty: certainty || "certain", why, a: spot(from[i]!), b: spot(to[i]!) };
  }

  function isLineSeen({ a, b }: SceneLine): boolean {
    const beyond = (one: number, other: number, low: number, high: number) =>
      (one < low && other < low) || (one > high && other > high);
    return !beyond(a[0], b[0], area.x0, area.x1) && !beyond(a[1], b[1], area.y0, area.y1);
  }

  /** Looked for in the layer's own feet: that takes a few sums a point. */
  function nearestMonument(x: number, y: number, reach: number): Near<SceneMonument> | null {
    const [pu, pv] = apply(inverse(toCanvas), x, y);
    const scale = scaleOf(toCanvas);
    let least = (reach / scale) ** 2;
    let found = -1;
    for (let i = 0; i < u.length; i++) {
      const away = (u[i]! - pu) ** 2 + (v[i]! - pv) ** 2;
      if (found < 0 ? away > least : away >= least) continue;
      least = away;
      found = i;
    }
    return found < 0 ? null : { feature: monumentAt(found), distance: Math.sqrt(least) * scale };
  }

  function nearestLine(x: number, y: number, reach: number): Near<SceneLine> | null {
    const [pu, pv] = apply(inverse(toCanvas), x, y);
    const scale = scaleOf(toCanvas);
    let least = reach / scale;
    let found = -1;
    for (let i = 0; i < from.length; i++) {
      const [au, bu, av, bv] = [u[from[i]!]!, u[to[i]!]!, v[from[i]!]!, v[to[i]!]!];
      if ((au < pu - least && bu < pu - least) || (au > pu + least && bu > pu + least)) continue;
      if ((av < pv - least && bv < pv - least) || (av > pv + least && bv > pv + least)) continue;
      const away = distToSeg(pu, pv, [au, av], [bu, bv]);
      if (found < 0 ? away > least : away >= least) continue;
      least = away;
      found = i;
    }
    return found < 0 ? null : { feature: lineAt(found), distance: least * scale };
  }

  const seen = live({
    lines: once(() => model.lines.map((_, i) => lineAt(i)).filter(isLineSeen)),
    monuments: once(() => model.ids.map((_, i) => monumentAt(i)).filter(({ x, y }) => within([x, y]))),
  });
  return Object.assign(seen, { layer, groups: [], near: { monument: nearestMonument, line: nearestLine } });
}

/** Canvas pixels for a foot. */
const scaleOf = ([a, b]: Matrix) => Math.hypot(a, b);
