import { MerroChat } from "../../../agent";
import type { ChatChunk, ReplyMessage, TurnAccount } from "../../../agent/types";
import { isRecord } from "../../../base";
import type { ApiError } from "../../../store";
import type { Later } from "../context";
import type { ConsoleHost, LiveReply } from "../types";
import { pause } from "./waits";

const LOOK_EVERY_MS = 4000;
const LOOK_FOR_MS = 4 * 60 * 60 * 1000;

export const CUT_OFF = "Merro's reply was cut off before the end. Ask again to get the rest.";

/** A plain chat turn: its stream read into the reply, and picked up from the server where the line broke. */
export function createTurns(
  { storage }: Pick<ConsoleHost, "storage">,
  later: Later<"log" | "actions" | "store" | "taskStrip">,
) {
  /** Ends with the turn. Throws what the reply is to say went wrong, or the signal's reason. */
  async function ask(body: object, { msg, ctrl }: LiveReply, isNewTask: boolean): Promise<void> {
    const { signal } = ctrl;
    const answer = await storage.api("chat", { method: "POST", json: body, signal });
    if (isNewTask) void later().taskStrip.showMenuTask();
    if (!answer.body) throw new Error("This browser can't stream Merro's replies.");

    const broke = await read(answer, msg);
    if (broke?.said) throw broke.error;
    signal.throwIfAborted();
    if (broke && !(msg.turn && (await recoverTurn(msg, signal)))) throw broke.error;
    refuseEmpty(msg);
  }

  /** What broke the stream off: the agent's own words (`said`), or the line. Null for a whole reply. */
  async function read(answer: Response, reply: ReplyMessage): Promise<{ error: unknown; said?: true } | null> {
    let said: { error: unknown; said: true } | null = null;
    try {
      const whole = await MerroChat.readSSE(answer, (chunk) => {
        try {
          take(reply, chunk);
        } catch (error) {
          said = { error, said: true };
          throw error;
        }
      });
      return whole ? null : { error: new Error(CUT_OFF) };
    } catch (error) {
      return said ?? { error };
    }
  }

  function take(reply: ReplyMessage, chunk: ChatChunk): void {
    const { turn } = reply;
    const { log, actions, store } = later();
    MerroChat.applyChunk(reply, chunk);
    if (reply.turn !== turn) store.saveChat(true); // with the turn's id, a reload finds the reply again
    actions.openEarly(reply);
    log.queueLive();
  }

  /** The server finishes a turn whether or not anybody listens. True once it says that this one ended whole. */
  async function recoverTurn(reply: ReplyMessage, signal: AbortSignal, first = LOOK_EVERY_MS): Promise<boolean> {
    const until = Date.now() + LOOK_FOR_MS;
    reply.recovering = true;
    later().log.queueLive();
    try {
      for (let wait = first; Date.now() < until; wait = LOOK_EVERY_MS) {
        await pause(wait, signal);
        const turn = await look(reply.turn!, signal);
        if (turn === "gone") return false;
        if (!turn || turn.running) continue;
        fill(reply, turn);
        return turn.ended === "done";
      }
      return false;
    } finally {
      delete reply.recovering;
      later().log.queueLive();
    }
  }

  /** Null where the server can't be asked just now. */
  async function look(turn: string, signal: AbortSignal): Promise<Record<string, unknown> | "gone" | null> {
    try {
      const answer: unknown = await storage.apiJSON(`chat/turn?id=${encodeURIComponent(turn)}`, { signal });
      return isRecord(answer) ? answer : null;
    } catch (error) {
      const { status, update } = error as ApiError;
      if (signal.aborted || update) throw error;
      return status === 404 ? "gone" : null;
    }
  }

  /** Takes up a reply whose page was reloaded while it came. */
  async function takeUp({ msg, ctrl }: LiveReply): Promise<void> {
    if (!msg.turn || !(await recoverTurn(msg, ctrl.signal, 0))) throw new Error(CUT_OFF);
    refuseEmpty(msg);
  }

  return { ask, takeUp };
}

function refuseEmpty({ content, reasoning }: ReplyMessage): void {
  if (!content && !reasoning) throw new Error("Merro sent an empty reply.");
}

function fill(reply: ReplyMessage, { content, usage_known, usage, account }: Record<string, unknown>): void {
  if (typeof content === "string" && content.length >= reply.content.length) reply.content = content;
  if (usage_known === true && isRecord(usage)) reply.usage = usage;
  if (isRecord(account) && Array.isArray(account.lines)) reply.account = account as TurnAccount;
}
