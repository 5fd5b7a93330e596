import type { StatedCall } from "../call/call";

/** A place on the ground in feet, to the east and to the north. */
export type Place = readonly [e: number, n: number];

/** The corners that calls lead to, one behind the other, from the start on. */
export function walked(start: Place, calls: readonly StatedCall[]): Place[] {
  let [e, n] = start;
  const corners: Place[] = [start];
  for (const { az, ft } of calls) {
    const turn = (az * Math.PI) / 180;
    e += ft * Math.sin(turn);
    n += ft * Math.cos(turn);
    corners.push([e, n]);
  }
  return corners;
}

/** The azimuth and length from one place to another. */
export function courseOf([e0, n0]: Place, [e, n]: Place): { az: number; ft: number } {
  const az = (Math.atan2(e - e0, n - n0) * 180) / Math.PI;
  return { az: rounded((az + 360) % 360), ft: rounded(Math.hypot(e - e0, n - n0)) };
}
const rounded = (value: number) => Number(value.toFixed(8));

/** From where calls end to where they began. */
export const wayBack = (calls: readonly StatedCall[]) => courseOf(walked([0, 0], calls).at(-1)!, [0, 0]);
