type Corner = readonly number[];
type Side = readonly [e: number, n: number, toE: number, toN: number];

/** Areas are shown to the whole square foot. */
const SHOWN_SQFT = 0.5;

/**
 * What an outline encloses, whichever way it runs. Null where its sides cross: summed over the corners, some of the land
 * would then count twice, or against the rest.
 */
export function areaOf(outline: readonly Corner[]): number | null {
  // From a corner: among a State Plane's millions the products would leave no digits for a small lot.
  const [e0, n0] = outline[0] ?? [0, 0];
  const sides = outline.map(([e, n], i): Side => {
    const [toE, toN] = outline[(i + 1) % outline.length]!;
    return [e! - e0!, n! - n0!, toE! - e0!, toN! - n0!];
  });
  const area = Math.abs(signedArea(outline));
  const meetings = northingsOfMeetings(sides);
  return meetings.length && Math.abs(covered(sides, meetings) - area) > SHOWN_SQFT ? null : area;
}

/** What an outline encloses, positive when it runs counterclockwise. */
export function signedArea(outline: readonly Corner[]): number {
  // From a corner here, too.
  const [e0, n0] = outline[0] ?? [0, 0];
  let twice = 0;
  for (let i = 1; i < outline.length; i++) {
    const [e, n] = outline[i - 1]!;
    const [toE, toN] = outline[i]!;
    twice += (e! - e0!) * (toN! - n0!) - (toE! - e0!) * (n! - n0!);
  }
  return twice / 2;
}

/** Where sides meet that don't follow each other. They may also just touch: a right of way is walked out and back. */
function northingsOfMeetings(sides: readonly Side[]): number[] {
  const found: number[] = [];
  // From south to north, a side is held only against those that begin below its end: a shore has thousands.
  const ranked = sides.map((side, i) => ({
    side,
    i,
    south: Math.min(side[1], side[3]),
    north: Math.max(side[1], side[3]),
  }));
  ranked.sort((a, b) => a.south - b.south);
  for (const [rank, { side, i, north }] of ranked.entries()) {
    for (let k = rank + 1; k < ranked.length && ranked[k]!.south <= north; k++) {
      const apart = Math.abs(ranked[k]!.i - i);
      const at = apart === 1 || apart === sides.length - 1 ? null : northingOfMeeting(side, ranked[k]!.side);
      if (at !== null) found.push(at);
    }
  }
  return found;
}

function northingOfMeeting([e, n, toE, toN]: Side, [e2, n2, toE2, toN2]: Side): number | null {
  const turn = (toE - e) * (toN2 - n2) - (toN - n) * (toE2 - e2);
  const along = ((e2 - e) * (toN2 - n2) - (n2 - n) * (toE2 - e2)) / turn;
  const along2 = ((e2 - e) * (toN - n) - (n2 - n) * (toE - e)) / turn;
  return along >= 0 && along <= 1 && along2 >= 0 && along2 <= 1 ? n + along * (toN - n) : null;
}

/** All land inside, each piece once: in strips so low that no corner and no meeting lies within one. */
function covered(sides: readonly Side[], meetings: readonly number[]): number {
  const cuts = [...new Set([...sides.map(([, n]) => n), ...meetings])].sort((a, b) => a - b);
  let area = 0;
  for (const [i, north] of cuts.entries()) {
    if (!i) continue;
    const south = cuts[i - 1]!;
    const middle = (south + north) / 2;
    const crossed = sides
      .filter(([, n, , toN]) => n < middle !== toN < middle)
      .map(([e, n, toE, toN]) => ({ at: e + ((middle - n) / (toN - n)) * (toE - e), way: Math.sign(toN - n) }))
      .sort((a, b) => a.at - b.at);
    let turns = 0;
    for (const [k, { at, way }] of crossed.entries()) {
      if (turns) area += (at - crossed[k - 1]!.at) * (north - south);
      turns += way;
    }
  }
  return area;
}
