import { isRecord, listOf } from "../../base";
import { clock } from "./times";
import { asText, count } from "./work-words";

/** The agent's own log of a turn, or of a worker's part in it. Times are epoch seconds. */
export interface RecordSession {
  id: string;
  parent_session_id?: string | null;
  started_at?: number;
  message_count?: number;
  tool_call_count?: number;
  input_tokens?: number;
  cache_read_tokens?: number;
  output_tokens?: number;
  system_prompt?: string;
  messages?: RecordMessage[] | null;
}

export interface RecordMessage {
  role?: string;
  timestamp?: number;
  reasoning?: string;
  content?: unknown;
  tool_calls?: ToolCall[] | null;
  tool_name?: string;
  compacted?: unknown;
  /** 0: inactive. */
  active?: number;
}

export interface ToolCall {
  function?: { name?: string; arguments?: unknown };
  name?: string;
  arguments?: unknown;
  input?: unknown;
}

/** A session as a server gives it, where any field may be null. What is inside messages and calls stays as it came. */
export function sessionOf(answer: RecordSession): RecordSession {
  const records = <T>(list: readonly T[] | null | undefined) => listOf(list).filter(isRecord) as T[];
  const messages = records(answer.messages).map((message) => ({
    ...message,
    reasoning: asText(message.reasoning),
    tool_calls: records(message.tool_calls),
  }));
  return { ...answer, system_prompt: asText(answer.system_prompt), messages };
}

export function sessionHead(session: RecordSession): string {
  const { id, parent_session_id, started_at, message_count, tool_call_count } = session;
  const began = started_at ? ` · ${clock(started_at)}` : "";
  const size = `${count(message_count)} messages, ${count(tool_call_count)} tool calls`;
  return `${parent_session_id ? "Worker session" : "Session"} ${id}${began} · ${size}`;
}

export function speakerOf({ role, tool_name }: RecordMessage): string {
  if (role === "tool") return `Came back${tool_name ? ` from ${tool_name}` : ""}`;
  if (role === "assistant") return "Merro";
  return role === "user" ? "Sent to Merro" : role || "?";
}

export const timeOf = ({ timestamp }: RecordMessage): string => (timestamp ? clock(timestamp) : "");

export const toolOf = (call: ToolCall): string => call.function?.name || call.name || "tool";

/** A call's arguments as indented JSON, where they are JSON. */
export function argumentsOf(call: ToolCall): string {
  const given = call.function?.arguments ?? call.arguments ?? call.input ?? "";
  if (typeof given !== "string") return JSON.stringify(given, null, 2);
  try {
    // Numbers travel as texts between two marks: a document's number may have more digits than a number here can hold.
    const marked = given.replace(TEXT_OR_NUMBER, (part) => (part.startsWith('"') ? part : `"\\u0000${part}\\u0000"`));
    return JSON.stringify(JSON.parse(marked), null, 2).replace(/"\\u0000(.*?)\\u0000"/g, "$1");
  } catch {
    return given;
  }
}

const TEXT_OR_NUMBER = /"(?:[^"\\]|\\.)*"|-?\d[\d.eE+-]*/g;
