import type { DownSource } from "../../../agent/types";

/** "Merro can't reach the registry": the exclamation mark's words. */
export function downTitle(sources: readonly DownSource[]): string {
  const [first] = sources;
  if (!first) return "Merro can't reach a service it needs";
  return `Merro can't reach ${sources.length > 1 ? `${sources.length} services it needs` : first.name}`;
}

/** What the agent needs it for. */
export function downFor(source: Pick<DownSource, "for">): string {
  const words = String(source.for ?? "")
    .trim()
    .replace(/[\s.;:,]{1,200}$/, "");
  if (!words) return "Merro needs it for this job.";
  return `Merro needs it ${/^to\s/i.test(words) ? "" : "for "}${words}.`;
}

/** Since when it hasn't answered: the time, on another day with the day before it. Empty without a time. */
export function downWhen(seconds: number | undefined, now = new Date()): string {
  const date = new Date(Number(seconds) * 1000);
  if (!seconds || Number.isNaN(date.getTime())) return "";
  const time = date.toLocaleTimeString([], { hour: "numeric", minute: "2-digit" });
  if (date.toDateString() === now.toDateString()) return time;
  return `${date.toLocaleDateString([], { month: "short", day: "numeric" })}, ${time}`;
}

export function downLine(source: DownSource): string {
  const since = downWhen(source.since);
  const why = source.blocked ? " The site isn't set up for Merro yet." : since && ` It hasn't answered since ${since}.`;
  return downFor(source) + why;
}
