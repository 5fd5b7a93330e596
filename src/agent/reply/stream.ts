import { isRecord } from "../../base";
import type { ChatChoice, ChatChunk, ReplyMessage, ReplyStep, TurnAccount } from "./types";

let keepsReasoning = false;

/** The agent's reasoning is kept and shown in the trainer edition alone. */
export function setThinking(on: boolean): void {
  keepsReasoning = on === true;
}

export const showsThinking = (): boolean => keepsReasoning;

/** Reads the chat stream: a chunk is a line that begins with "data:". True when the stream came to its proper end. */
export async function readSSE(response: Response, handler: (chunk: ChatChunk) => void): Promise<boolean> {
  const reader = response.body!.getReader();
  const decoder = new TextDecoder();
  let rest = "";
  for (;;) {
    const { done, value } = await reader.read();
    if (done) break;
    const lines = (rest + decoder.decode(value, { stream: true })).split("\n");
    rest = lines.pop()!;
    for (const line of lines) {
      const data = dataOf(line);
      if (data === "[DONE]") {
        reader.cancel().catch(() => {}); // what follows is nobody's
        return true;
      }
      const chunk = data && chunkOf(data);
      if (!chunk) continue;
      try {
        handler(chunk);
      } catch (error) {
        await reader.cancel().catch(() => {}); // the stream may be gone already
        throw error;
      }
    }
  }
  return dataOf((rest + decoder.decode()).trim()) === "[DONE]";
}

const dataOf = (line: string): string => (line.startsWith("data:") ? line.slice(5).trim() : "");

function chunkOf(data: string): ChatChunk | null {
  try {
    const value: unknown = JSON.parse(data);
    return typeof value === "object" ? (value as ChatChunk | null) : null;
  } catch {
    return null; // a line that is no chunk stops nothing
  }
}

/** Changes the reply by one chunk. An error chunk throws, and changes nothing. */
export function applyChunk(reply: ReplyMessage, chunk: ChatChunk): void {
  if (chunk.error) throw new Error(wordsOfError(chunk.error));
  if (chunk.model) reply.model = chunk.model;
  if (isId(chunk.corvane_turn?.id)) reply.turn = String(chunk.corvane_turn!.id);
  if (isId(chunk.corvane_work?.id)) reply.work = String(chunk.corvane_work!.id);
  if (chunk.usage) reply.usage = chunk.usage;
  if (chunk.corvane_status === "thinking") reply.thinking = true;
  if (chunk.corvane_job?.status === "working") startPart(reply, chunk.corvane_job);
  if (Array.isArray(chunk.corvane_account?.lines)) keepAccount(reply, chunk.corvane_account);
  if (isRecord(chunk.corvane_step)) keepStep(reply, chunk.corvane_step as ReplyStep);
  if (chunk.choices?.[0]) keepWords(reply, chunk.choices[0]);
}

const isId = (id: unknown): boolean => id !== undefined && id !== null && id !== "";

function wordsOfError(error: NonNullable<ChatChunk["error"]>): string {
  if (typeof error === "string") return error;
  return [error.message || "Merro ran into a problem", error.detail].filter(Boolean).join("\n");
}

/** An Auto job's next turn begins where the reply has got to. */
function startPart(reply: ReplyMessage, { turn: given, at }: NonNullable<ChatChunk["corvane_job"]>): void {
  reply.parts ??= [];
  const turn = given === undefined || given === null ? Number.NaN : Number(given);
  if (!Number.isFinite(turn) || reply.parts.at(-1)?.turn === turn) return;
  reply.parts.push({
    turn,
    at: Number(at) > 0 ? Math.round(Number(at) * 1000) : null,
    c0: reply.content.length,
    s0: reply.steps?.length ?? 0,
    r0: reply.reasoning?.length ?? 0,
  });
}

function keepAccount(reply: ReplyMessage, account: TurnAccount): void {
  if (account.turn === undefined || account.turn === null) {
    reply.account = account;
    return;
  }
  const part = reply.parts?.findLast(({ turn }) => turn === Number(account.turn));
  if (part) part.account = account;
}

function keepStep(reply: ReplyMessage, step: ReplyStep): void {
  reply.steps ??= [];
  const known = reply.steps.find(({ id }) => id === step.id);
  if (known) Object.assign(known, step);
  else reply.steps.push(step);
  reply.thinking = false;
}

function keepWords(reply: ReplyMessage, { delta, message, finish_reason }: ChatChoice): void {
  const { content, reasoning_content, reasoning } = delta ?? message ?? {};
  if (typeof content === "string") {
    reply.content += content;
    if (content.trim()) reply.thinking = false;
  }
  const thought = reasoning_content || reasoning;
  if (typeof thought === "string" && keepsReasoning) reply.reasoning = (reply.reasoning ?? "") + thought;
  if (finish_reason) reply.finish = finish_reason;
}

const THINKING = /<(?:think|thinking)>/g;
const THOUGHT = /<\/(?:think|thinking)>\s*/g;

/** An earlier reply's text as it goes back to the agent: without what it thought. */
export function forMerro(text: string): string {
  let said = "";
  let at = 0;
  for (;;) {
    THINKING.lastIndex = at;
    const opening = THINKING.exec(text);
    if (!opening) break;
    THOUGHT.lastIndex = THINKING.lastIndex;
    if (!THOUGHT.test(text)) break;
    said += text.slice(at, opening.index);
    at = THOUGHT.lastIndex;
  }
  return said + text.slice(at);
}
