import type { DarkMask } from "./mask";
import type { Steps } from "./steps";

export interface InkPoints {
  x: Float64Array;
  y: Float64Array;
}

/** All points with x·cos + y·sin = distance; it runs along its normal's angle, taken as a bearing. */
export interface VotedLine {
  cos: number;
  sin: number;
  distance: number;
  votes: number;
}

/** Half a degree each. */
const ANGLES = 360;
const MOST_LINES = 8;
const FEWEST_VOTES = 20;
/** What lies so near a line that was found is the same line. */
const [SAME_ANGLES, SAME_DISTANCES] = [6, 12];
const ANGLES_AT_ONCE = 8;

/** Each point votes for every line through it. With a hint, only for those within 30 degrees of it, either way along. */
export function* linesThrough(points: InkPoints, { w, h }: DarkMask, hint: number | null): Steps<VotedLine[]> {
  const far = Math.ceil(Math.hypot(w, h));
  const width = 2 * far + 1;
  const votes = new Int32Array(ANGLES * width);
  const angles = Array.from({ length: ANGLES }, (_, angle) => angle).filter(
    (angle) => hint === null || isNearHint(angle, hint),
  );
  for (const angle of angles) {
    if (angle % ANGLES_AT_ONCE === 0) yield;
    const { cos, sin } = normalOf(angle);
    const { x, y } = points;
    const row = angle * width + far;
    for (let i = 0; i < x.length; i++) votes[row + Math.round(x[i]! * cos + y[i]! * sin)]!++;
  }

  const lines: VotedLine[] = [];
  while (lines.length < MOST_LINES) {
    const peak = indexOfMost(votes, width, angles);
    if (votes[peak]! < FEWEST_VOTES) break;
    const angle = Math.floor(peak / width);
    const distance = (peak % width) - far;
    lines.push({ ...normalOf(angle), distance, votes: votes[peak]! });
    silence(votes, width, angle, distance);
    yield;
  }
  return lines;
}

function isNearHint(angle: number, hint: number): boolean {
  const off = ((((angle / 2 - hint) % 180) + 180) % 180) as number;
  return Math.min(off, 180 - off) <= 30;
}

function normalOf(angle: number): { cos: number; sin: number } {
  const turn = (angle * Math.PI) / ANGLES;
  return { cos: Math.cos(turn), sin: Math.sin(turn) };
}

/** Only where votes were cast: the rest was never touched, and to look there first costs more than all else. */
function indexOfMost(votes: Int32Array, width: number, angles: readonly number[]): number {
  let most = angles[0]! * width;
  for (const angle of angles)
    for (let i = angle * width, end = i + width; i < end; i++) if (votes[i]! > votes[most]!) most = i;
  return most;
}

/** Past either end the angles go on at the other, with the distance counted the other way. */
function silence(votes: Int32Array, width: number, angle: number, distance: number): void {
  const far = (width - 1) / 2;
  for (let near = angle - SAME_ANGLES; near <= angle + SAME_ANGLES; near++) {
    const isPast = near < 0 || near >= ANGLES;
    const row = ((near + ANGLES) % ANGLES) * width;
    const middle = far + (isPast ? -distance : distance);
    votes.fill(0, row + Math.max(0, middle - SAME_DISTANCES), row + Math.min(width, middle + SAME_DISTANCES + 1));
  }
}
