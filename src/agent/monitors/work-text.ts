/*
 * Writes what is held for a reply as one plain text: a title line, how the turn went and what it
 * used, the events, then the sessions of the full record. allText joins the lines that eventText
 * and sessionText return, and much of the wording comes from helpers the window uses too. Nothing
 * is fetched here, so the text covers just what the Held object contains when it is called.
 */
import { clock, duration } from "./times";
import type { TurnWork, WorkEvent } from "./types";
import { argumentsOf, type RecordSession, sessionHead, speakerOf, timeOf, toolOf } from "./work-session";
import { accountText, asText, badgeOf, endOf, metersOf, OWNERS_ACCOUNT, stepTitle, useOf } from "./work-words";

/** What the window holds for a reply. */
export interface Held {
  turn: string;
  label: string;
  /**
   * While this is null, the lines on status and use are left out.
   */
  last: TurnWork | null;
  events: readonly WorkEvent[];
  sessions: readonly RecordSession[];
}

/** All of it as text, nothing cut. */
export function allText({ turn, label, last, events, sessions }: Held): string {
  // Ends are found by step id, so a step is written once, with its outcome, and its end gets no
  // entry of its own. Of two ends with the same id, the later one counts.
  const ends = new Map(events.filter(({ type }) => type === "step_end").map((event) => [event.id, event]));
  const lines = [
    `Merro's Work · ${label || "Reply"} · turn ${turn}`,
    ...(last ? [howItWent(last), useOf(last)].filter(Boolean) : []),
    ...events.filter(({ type }) => type !== "step_end").flatMap((event) => ["", ...eventText(event, ends)]),
    ...(sessions.length ? ["", "=== Full Record", ...sessions.flatMap(sessionText)] : []),
  ];
  return `${lines.join("\n")}\n`;
}

const howItWent = (work: TurnWork): string => `${badgeOf(work)} · ${timesOf(work)}`;

/**
 * A started of 0 or undefined and a false auto_continue drop out before the join, so they leave no
 * stray separator.
 */
export const timesOf = ({ started, seconds, auto_continue }: TurnWork): string =>
  [started && clock(started), duration(seconds), auto_continue && "with Corvane's automatic continue"]
    .filter(Boolean)
    .join(" · ");

function eventText(event: WorkEvent, ends: ReadonlyMap<string | undefined, WorkEvent>): string[] {
  // The end is looked up for each event, but titledText uses it only for a step.
  const [title, ...lines] = titledText(event, ends.get(event.id));
  return [`[${clock(event.t)}] ${title}`, ...lines];
}

function titledText(event: WorkEvent, end: WorkEvent | undefined): string[] {
  const { type, text, kind, seen, tool = "", label, detail, usage, data } = event;
  switch (type) {
    case "reasoning":
      return ["Thinking", asText(text)];
    case "reply":
      return ["Merro's reply, as written", asText(text)];
    case "step": {
      // A label that repeats the tool's name is left out: tool "read" with label "read" gives "Ran
      // read".
      const ran = `Ran ${tool}${label && label !== tool ? `  ${label}` : ""}`;
      // A step with no end among the events is written as running. One from t 100 to t 112 without
      // a status gives "done, 12 s".
      const how = end ? endOf(event, end, ", ") : "running";
      return [`${stepTitle(kind)} (${how})`, `Customer sees: ${seen || "(nothing)"}`, ran];
    }
    case "error":
      return ["Error", asText(detail)];
    case "note":
      return ["Corvane", asText(text)];
    case "held":
      return [`Held for review by Corvane (${kind || "?"})`, asText(detail)];
    case "account":
      return [OWNERS_ACCOUNT, accountText(event)];
    case "usage":
      return ["Usage", metersOf(usage)];
    default:
      return [event.event || type, asText(data)];
  }
}

function sessionText(session: RecordSession): string[] {
  const { system_prompt: prompt, messages } = session;
  // The empty strings become blank lines once joined, and set off the session, its prompt and each
  // message.
  return [
    "",
    `--- ${sessionHead(session)}`,
    ...(prompt ? ["", "System prompt:", prompt] : []),
    ...(messages ?? []).flatMap((message) => {
      const { reasoning, content, tool_calls } = message;
      return [
        "",
        `[${timeOf(message)}] ${speakerOf(message)}`,
        ...(reasoning ? ["Thinking:", reasoning] : []),
        ...(content ? [asText(content)] : []),
        ...(tool_calls ?? []).map((call) => `Ran ${toolOf(call)}: ${argumentsOf(call)}`),
      ];
    }),
  ];
}
