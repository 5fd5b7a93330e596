/*
 * Tells a turn's inside from what `Turns` recorded in `said`, and stores nothing itself.
 * `turnWork` turns each chunk into events with `eventsOf`, numbers the runs of text with `joined`,
 * and sends those from `since` on. `sessions` and `session` show the same turn as a stored
 * conversation, under its id with "session-" before it. Token counts and costs are fixed numbers,
 * not measured.
 */
import type { ChatChunk, TurnWork, WorkEvent } from "../../src/agent/types";
import { type Agent, Answer, type Asked } from "./agent";

// A turn from the inside, as only a trainer's server tells it.

/** The events after `since`: a run of thinking or of words is sent whole again as it grows. */
export function turnWork({ turns }: Agent, { query }: Asked): TurnWork | Answer {
  const turn = turns.all.get(query.get("turn") ?? "");
  if (!turn) return new Answer(404, { error: "No such turn." });
  const events = turn.said.flatMap(({ t, chunk }) => eventsOf(t, chunk));
  // A place in the joined list, which the caller gets as `next` and sends back. Without it
  // `Number(null)` is 0, and everything is sent.
  const since = Number(query.get("since"));
  // A turn that has said nothing yet starts at 0 and has lasted 0 seconds.
  const started = turn.said[0]?.t ?? 0;
  return {
    running: turn.running,
    ended: turn.ended,
    started,
    seconds: (turn.said.at(-1)?.t ?? started) - started,
    billed: { requests: 3, input_tokens: 1200, cache_read_tokens: 48_000, output_tokens: 640, usd: 0.05 },
    events: joined(events).slice(since),
    next: joined(events).length,
  };
}

/**
 * A chunk gives one event at most, and the first match wins: a step goes before an account, an
 * error or text. A chunk that only names its turn, or brings empty text, gives none.
 */
function eventsOf(t: number, chunk: ChatChunk): WorkEvent[] {
  const { corvane_step: step, corvane_account: account, choices, error } = chunk;
  const { content, reasoning_content } = choices?.[0]?.delta ?? {};
  if (step?.status === "running") {
    const { id, kind = "think", text = "" } = step;
    return [{ type: "step", t, id, kind: String(kind), seen: text, tool: "terminal", label: `ran ${kind}` }];
  }
  // A step with a status other than "running" has ended.
  if (step) return [{ type: "step_end", t, id: step.id }];
  if (account) return [{ type: "account", t, account }];
  if (error) return [{ type: "error", t, detail: typeof error === "string" ? error : (error.detail ?? "") }];
  if (reasoning_content) return [{ type: "reasoning", t, text: reasoning_content }];
  return content ? [{ type: "reply", t, text: content }] : [];
}

/** Each version of a run holds all of it so far, under the run's number. */
function joined(events: readonly WorkEvent[]): WorkEvent[] {
  // Replies "A" and "B", a step, then "C" come out as run 1 "A", run 1 "AB", the step, and run 2
  // "C". No event is dropped or merged, so the places that `since` counts stay put as the turn
  // grows.
  let run: WorkEvent | null = null;
  let n = 0;
  return events.map((event) => {
    if (event.type !== "reasoning" && event.type !== "reply") {
      run = null;
      return event;
    }
    // Thinking that turns into a reply starts a new run too, with the next number.
    const goesOn: boolean = run?.type === event.type;
    run = { ...event, n: goesOn ? n : ++n, text: (goesOn ? (run?.text ?? "") : "") + event.text };
    return run;
  });
}

/**
 * An unknown turn has an empty list here, where `session` answers 404.
 */
export function sessions({ turns }: Agent, { query }: Asked) {
  const id = query.get("turn") ?? "";
  return { sessions: turns.all.has(id) ? [{ id: `session-${id}` }] : [] };
}

export function session({ turns }: Agent, { query }: Asked) {
  const id = query.get("id") ?? "";
  // Undoes the prefix that `sessions` put on.
  const turn = turns.all.get(id.replace("session-", ""));
  if (!turn) return new Answer(404, { error: "No such session." });
  const timestamp = turn.said[0]?.t;
  return {
    id,
    started_at: timestamp,
    message_count: 2,
    tool_call_count: 1,
    input_tokens: 1200,
    cache_read_tokens: 48_000,
    output_tokens: 640,
    system_prompt: "You research titles.",
    messages: [
      { role: "user", timestamp, content: "Who owns the lot?" },
      { role: "assistant", timestamp, reasoning: "Look it up.", content: turn.content },
    ],
  };
}
