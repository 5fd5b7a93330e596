import { accountText, asText } from "../../agent/replies";
import type { BilledUse, TurnWork, WorkEvent } from "../../agent/types";

const LONG = 4000;

/** A turn as its server recorded it. */
export function turnText(id: string, work: TurnWork): string[] {
  const { running, ended, seconds, events = [], billed } = work;
  const state = ended ? `, ${ended}` : running ? ", still running" : "";
  return [
    `--- Under the hood (turn ${id}${state}${seconds ? `, ${Math.round(seconds)} s` : ""})`,
    ...runsOnce(events).map((event) => timed(event) + wordsOf(event)),
    ...(billed && !billed.error ? [useOf(billed)] : []),
  ];
}

/** A run of thinking or of words comes again as it grows: told once, where it began, as it ended. */
function runsOnce(events: readonly WorkEvent[]): WorkEvent[] {
  const runs = new Map<string, number>();
  const told: WorkEvent[] = [];
  for (const event of events) {
    const run = event.type === "reasoning" || event.type === "reply" ? `${event.type} ${event.n}` : null;
    const place = run === null ? undefined : runs.get(run);
    if (place !== undefined) told[place] = { ...event, t: told[place]!.t };
    else if (run !== null) runs.set(run, told.push(event) - 1);
    else told.push(event);
  }
  return told;
}

/** Some servers give milliseconds. */
function timed({ t }: WorkEvent): string {
  return t ? `[${new Date(t > 1e12 ? t : t * 1000).toLocaleTimeString()}] ` : "";
}

function wordsOf(event: WorkEvent): string {
  const { type, text, tool, label, seen, status, detail, kind, usage, data } = event;
  switch (type) {
    case "reasoning":
      return `Thinking:\n${cut(text)}`;
    case "reply":
      return `Reply as written:\n${cut(text)}`;
    case "step":
      return `Ran ${tool || "?"}${label && label !== tool ? `: ${cut(label)}` : ""} (customer saw: ${seen || "nothing"})`;
    case "step_end":
      return `  ended: ${status || "done"}`;
    case "error":
      return `Error: ${cut(detail)}`;
    case "note":
      return `Corvane: ${cut(text)}`;
    case "held":
      return `Held for review by Corvane (${kind || "?"})\n${cut(detail)}`;
    case "account":
      return `What Merro did (Corvane's account, as the owner sees it)\n${cut(accountText(event))}`;
    case "usage":
      return `Usage: ${Object.entries(usage ?? {})
        .map(([name, value]) => `${name} ${value}`)
        .join(", ")}`;
    default:
      return `${event.event || type || "event"}: ${cut(data)}`;
  }
}

function cut(value: unknown): string {
  const text = asText(value);
  const more = text.length - LONG;
  return more > 0 ? `${text.slice(0, LONG)}\n[… ${more} more characters]` : text;
}

function useOf({ requests, input_tokens, cache_read_tokens, output_tokens, usd }: BilledUse): string {
  const tokens = `${input_tokens ?? 0} in, ${cache_read_tokens ?? 0} cached, ${output_tokens ?? 0} out`;
  return `Use: ${requests ?? 0} model calls, ${tokens}${typeof usd === "number" ? `, $${usd.toFixed(4)}` : ""}`;
}
