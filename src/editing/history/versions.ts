import { listOf } from "../../base";
import type { HistoryItem, ProjectVersion } from "../types";

export function whoKind({ who }: ProjectVersion): "user" | "helper" | "merro" {
  const by = String(who?.by ?? "");
  if (by === "user") return "user";
  return by.startsWith("helper:") ? "helper" : "merro";
}

/** Merro's versions within one job stand together. The user's own save ends such a run, so all stay in their order. */
export function group(versions: readonly ProjectVersion[]): HistoryItem[] {
  const items: HistoryItem[] = [];
  for (const version of versions) {
    const job = jobOf(version);
    const last = items.at(-1);
    if (!job) items.push({ stop: version });
    else if (last && "job" in last && last.job === job) last.stops.push(version);
    else items.push({ job, stops: [version] });
  }
  return items.map((item) => ("job" in item && item.stops.length === 1 ? { stop: item.stops[0]! } : item));
}

const jobOf = (version: ProjectVersion): string => (whoKind(version) === "user" ? "" : String(version.job ?? ""));

/** Names a run of a job's versions. */
export const blockId = (job: string, { n }: ProjectVersion): string => `${job}@${n}`;

/** More than any project has: a damaged record must not count for ever. */
const MOST_ASIDE = 100_000;

export function revertMarks(versions: readonly ProjectVersion[]): Marks {
  const marks: Marks = { aside: new Map(), back: new Map() };
  for (const { n, revert } of versions) {
    if (!revert) continue;
    const { to, set_aside: range } = revert;
    if (Number.isInteger(to) && !marks.back.has(to!)) marks.back.set(to!, n);
    const [first, last] = listOf(range) as number[];
    if (listOf(range).length !== 2 || !Number.isInteger(first) || !Number.isInteger(last)) continue;
    if (last! - first! >= MOST_ASIDE) continue;
    for (let at = first!; at <= last!; at++) if (!marks.aside.has(at)) marks.aside.set(at, n);
  }
  return marks;
}

export interface Marks {
  aside: Map<number, number>;
  back: Map<number, number>;
}
