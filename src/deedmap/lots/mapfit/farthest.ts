type Place = readonly number[];

/**
 * The two points farthest from each other, as their places in the list; of pairs as far apart, the first. They are
 * opposite corners of the points' hull: a lot along a stream has thousands of points, but a hull of a few.
 */
export function farthestPair(points: readonly Place[]): [number, number] {
  const hull = hullOf(points);
  let best: [number, number] = [0, 1];
  let most = -1;
  const consider = (p: number, q: number) => {
    const pair: [number, number] = p < q ? [p, q] : [q, p];
    const far = Math.hypot(points[p]![0]! - points[q]![0]!, points[p]![1]! - points[q]![1]!);
    const sooner = pair[0] < best[0] || (pair[0] === best[0] && pair[1] < best[1]);
    if (far > most || (far === most && sooner)) {
      best = pair;
      most = far;
    }
  };
  // Two parallel lines turn around the hull; the corners they touch together are its opposite ones.
  let across = 1;
  for (let i = 0; i < hull.length; i++) {
    const [from, to] = [hull[i]!, hull[(i + 1) % hull.length]!];
    const height = (j: number) => turn(points[from]!, points[to]!, points[hull[j % hull.length]!]!);
    while (across < 2 * hull.length && height(across + 1) > height(across)) across++;
    for (const end of [from, to])
      for (const opposite of [across, across + 1])
        if (end !== hull[opposite % hull.length]) consider(end, hull[opposite % hull.length]!);
  }
  return best;
}

/** Counterclockwise. Of points at one place, the first of the list. */
function hullOf(points: readonly Place[]): number[] {
  const order = points
    .map((_, i) => i)
    .sort((p, q) => points[p]![0]! - points[q]![0]! || points[p]![1]! - points[q]![1]! || p - q)
    .filter((p, i, all) => !i || !samePlace(points[p]!, points[all[i - 1]!]!));
  if (order.length < 3) return order;
  const half = (indexes: readonly number[]) => {
    const chain: number[] = [];
    for (const p of indexes) {
      while (chain.length > 1 && turn(points[chain.at(-2)!]!, points[chain.at(-1)!]!, points[p]!) <= 0) chain.pop();
      chain.push(p);
    }
    return chain.slice(0, -1);
  };
  return [...half(order), ...half([...order].reverse())];
}

/** Above 0 when c lies to the left of the way from a to b. */
const turn = (a: Place, b: Place, c: Place) => (b[0]! - a[0]!) * (c[1]! - a[1]!) - (b[1]! - a[1]!) * (c[0]! - a[0]!);

const samePlace = (a: Place, b: Place) => a[0] === b[0] && a[1] === b[1];
