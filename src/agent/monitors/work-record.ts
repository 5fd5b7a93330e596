/*
 * Fetches the sessions logged for one turn and draws them under a Full Record heading. readRecord
 * asks for the list of sessions, then for each one by its id, passing it through sessionOf so that
 * the drawing code gets texts and arrays where the server sent null. After each wait it checks
 * isWanted and stops if the window has moved on. sessionEl and messageEl then build the nodes,
 * with prompts and thinking folded away.
 */
import { h, isRecord, listOf, messageOf } from "../../base";
import type { ApiJSON } from "../../store/types";
import { hint } from "./layout";
import { longText } from "./long-text";
import {
  argumentsOf,
  type RecordMessage,
  type RecordSession,
  sessionHead,
  sessionOf,
  speakerOf,
  timeOf,
  toolOf,
} from "./work-session";
import { asText, count } from "./work-words";

interface Reading {
  api: ApiJSON;
  turn: string;
  area: HTMLElement;
  /** The window still shows this reply. */
  isWanted(): boolean;
  /**
   * Receives each session that could be read, before it is drawn, so the caller can hold it for
   * its own use.
   */
  keep(session: RecordSession): void;
}

/** Reads the agent's own log of a turn, one session after another, and shows each as it comes. */
export async function readRecord({ api, turn, area, isWanted, keep }: Reading): Promise<void> {
  const reading = hint("Reading Merro's record…");
  area.replaceChildren(h("h3", { text: "Full Record" }), reading);
  let sessions: Record<string, unknown>[];
  try {
    const answer = await api(`trainer/merro/sessions?turn=${encodeURIComponent(turn)}`);
    sessions = listOf(answer?.sessions).filter(isRecord);
  } catch (error) {
    if (isWanted()) reading.textContent = `Merro's record couldn't be read: ${messageOf(error)}`;
    return;
  }
  if (!isWanted()) return;
  if (!sessions.length) {
    reading.textContent = "Merro's record has no session for this reply yet.";
    return;
  }
  reading.remove();
  // Goes from the list's last entry to its first, one request at a time, so sections are appended
  // in that order.
  for (const { id } of sessions.toReversed()) {
    // A failed request, or an answer sessionOf can't work with, becomes null: that session gets a
    // hint in its place and the others are still read.
    const session = await api<RecordSession>(`trainer/merro/session?id=${encodeURIComponent(String(id))}`)
      .then(sessionOf)
      .catch(() => null);
    if (!isWanted()) return;
    if (session) keep(session);
    area.append(session ? sessionEl(session) : hint(`Session ${id} couldn't be read.`));
  }
}

function sessionEl(session: RecordSession): HTMLElement {
  const { input_tokens, cache_read_tokens, output_tokens, system_prompt: prompt, messages } = session;
  const tokens = `${count(input_tokens)} in, ${count(cache_read_tokens)} cached, ${count(output_tokens)} out`;
  return h(
    "section",
    { class: "work-session" },
    h("h4", { text: `${sessionHead(session)} · ${tokens}` }),
    prompt && fold(`System prompt (${prompt.length.toLocaleString()} characters)`, prompt),
    ...(messages ?? []).map(messageEl),
  );
}

function messageEl(message: RecordMessage): HTMLElement {
  const { role = "", reasoning, content, tool_calls, compacted, active } = message;
  // The filter drops what a failed && leaves behind, such as 0, false or undefined. With compacted
  // 1 and active 0 there are two marks; a message without active isn't marked inactive.
  const marks = [compacted && "compacted", active === 0 && "inactive"].filter((mark) => typeof mark === "string");
  return h(
    "div",
    { class: `work-event ${role}` },
    h(
      "header",
      {},
      h("time", { text: timeOf(message) }),
      h("b", { text: speakerOf(message) }),
      ...marks.map((text) => h("span", { class: "work-status", text })),
    ),
    reasoning && fold("Thinking", reasoning),
    content ? longText(asText(content)) : null,
    ...(tool_calls ?? []).map((call) =>
      h("div", { class: "work-ran" }, h("code", { text: toolOf(call) }), longText(argumentsOf(call))),
    ),
  );
}

const fold = (label: string, text: string): HTMLElement =>
  h("details", {}, h("summary", { text: label }), longText(text));
