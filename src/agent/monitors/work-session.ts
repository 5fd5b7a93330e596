import { clock } from "./times";
import { count } from "./work-words";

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
  messages?: RecordMessage[];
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
    return JSON.stringify(JSON.parse(given), null, 2);
  } catch {
    return given;
  }
}
