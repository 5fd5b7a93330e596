import { type Call, isStated } from "../call/call";
import { norm360 } from "../measures/azimuth";
import { givesBearing } from "../page/openings";
import type { Read } from "./description";
import { closes } from "./way-there";

/** "Northerly by Beach Street, 80 feet; easterly by Howe, 150 feet": the lot's side, or the way? Whoever writes "thence" means the way. */
export function isInTurn(found: readonly Read[]): boolean {
  const stated = found.filter(({ call }) => isStated(call));
  return stated.length > 1 && stated.every(({ line }) => SIDE.test(line));
}
const SIDE =
  /^(?:and\s+)?(?:(?:on\s+)?the\s+)?(?:north|south|east|west)(?:[\w-]*\W+(?:line|side|boundary|by|on|upon|along)|\w*(?:erly|wardly)\b.*\b(?:by|on|upon|along))\b/i;

/** "Bounded northerly by Elm Street, 92 feet; easterly by Howe, 115 feet; southerly …": the sides, if all of them go around a lot. `head`: what stands before them. */
export function sidesAround(found: readonly Read[], head: string): Call[] | null {
  const calls = found.map(({ call }) => call);
  const isBounded = /\bbound(?:ed|s)\b/i.test(head) && !found.some(({ line }) => givesBearing(line));
  if (!isBounded || !isInTurn(found) || !closes(calls)) return null;
  const turns = calls.map(({ az }, i) => norm360(calls[(i + 1) % calls.length]!.az - az));
  const along = turns.every((turn) => turn > 0 && turn < 180) ? 90 : turns.every((turn) => turn > 180) ? -90 : 0;
  const note = "its words name the lot's side, which runs so";
  return along
    ? calls.map((call) => ({ ...call, az: norm360(call.az + along), approx: true, rough: true, note }))
    : null;
}
