import { duration } from "./times";
import type { BilledUse, TurnWork, WorkEvent } from "./types";

// A turn from the inside, in words: for the window, for Copy All and for the transcript.

export const OWNERS_ACCOUNT = "What Merro did (Corvane's account, as the owner sees it)";

const STEPS = new Map([
  ["search", "Search"],
  ["read", "Read"],
  ["draw", "Draw"],
  ["draft", "Drafter"],
  ["record", "Record"],
  ["think", "Think"],
]);

export const stepTitle = (kind: unknown): string => STEPS.get(String(kind)) ?? "Step";

export const badgeOf = ({ running, ended }: TurnWork): string =>
  running ? "Working" : ended === "done" ? "Done" : ended || "Ended";

/** A count with the locale's digit grouping. */
export const count = (value: number | null | undefined): string => value?.toLocaleString() ?? "—";

/** What the model was used for, or the turn's own meters. */
export function useOf({ billed, usage }: TurnWork): string {
  if (billed && !billed.error) return billedWords(billed);
  return usage ? metersOf(usage) : "";
}

function billedWords(use: BilledUse): string {
  const { requests, input_tokens, cache_read_tokens, cache_write_tokens, output_tokens, usd } = use;
  const cached = `${count(cache_read_tokens)} cached, ${count(cache_write_tokens)} written to cache`;
  const tokens = `${count(input_tokens)} in, ${cached}, ${count(output_tokens)} out`;
  return `${count(requests)} model calls · ${tokens}${typeof usd === "number" ? ` · $${usd.toFixed(4)}` : ""}`;
}

export const metersOf = (usage: Record<string, number> | null | undefined): string =>
  Object.entries(usage ?? {})
    .map(([name, value]) => `${name.replaceAll("_", " ")} ${count(value)}`)
    .join(" · ");

const MARKS = new Map([
  ["ok", "✓"],
  ["warn", "!"],
  ["next", "→"],
]);

/** What the owner reads as what the agent did. */
export const accountText = ({ account }: WorkEvent): string =>
  (account?.lines ?? []).map(({ m, t }) => `${MARKS.get(m) ?? "·"} ${t}`).join("\n");

/** Text as it comes, any other value as its JSON. */
export function asText(value: unknown): string {
  if (value === undefined || value === null) return "";
  return typeof value === "string" ? value : JSON.stringify(value);
}

/** Two versions of one run of thinking, or of the reply's words. */
export const isSameRun = (one: WorkEvent | undefined, other: WorkEvent): boolean =>
  (other.type === "reasoning" || other.type === "reply") && one?.type === other.type && one.n === other.n;

/** "done, 12 s" once a step has ended. */
export const endOf = ({ t }: WorkEvent, end: WorkEvent, between: string): string =>
  `${end.status || "done"}${between}${duration(end.t - t)}`;
