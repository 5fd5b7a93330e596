import { MerroChat } from "../../../agent";
import type { ChatChunk, ReplyMessage, TurnAccount } from "../../../agent/types";
import { isRecord } from "../../../base";
import type { ApiError } from "../../../store";
import type { Later } from "../context";
import type { ConsoleHost, LiveReply } from "../types";
import { asMessage, NEVER_CAME, NotSent, runOf, startRun, stopTurn, Unheard } from "./run";
import { orStopped, pause } from "./waits";

const LOOK_EVERY_MS = 4000;
const LOOK_FOR_MS = 4 * 60 * 60 * 1000;
/** A message whose request broke may still be on its way; and so long the server is asked whether it came. */
const COMES_WITHIN_MS = 10_000;
const ASK_FOR_MS = 60_000;

export const CUT_OFF = "Merro's reply was cut off before the end. Ask again to get the rest.";

/** What broke the stream off: the agent's own words (`said`), or the line. */
interface Broke {
  error: unknown;
  said?: true;
}

/** A plain chat turn: its stream read into the reply, and picked up from the server where the line broke. */
export function createTurns(
  { storage }: Pick<ConsoleHost, "storage">,
  later: Later<"log" | "actions" | "store" | "taskStrip">,
) {
  /**
   * Ends with the turn. Throws what the reply is to say went wrong, or the signal's reason. Only a turn whose id is known
   * can be stopped: stopped any sooner, the line is read on unseen until the id comes.
   */
  function ask(body: object, live: LiveReply, isNewTask: boolean): Promise<void> {
    const { msg, ctrl } = live;
    const line = new AbortController();
    ctrl.signal.addEventListener("abort", () => msg.turn && line.abort(), { once: true });
    return orStopped(carry(body, live, line, isNewTask), ctrl.signal);
  }

  async function carry(body: object, { msg, ctrl }: LiveReply, line: AbortController, isNewTask: boolean) {
    const { signal } = line;
    const headers = asMessage(msg.sentAs!);
    const post = () => storage.api("chat", { method: "POST", json: body, headers, signal });
    let broke: Broke | null;
    try {
      const answer = await startRun(post);
      if (isNewTask) void later().taskStrip.showMenuTask();
      if (!answer.body) throw new Error("This browser can't stream Merro's replies.");
      broke = await read(answer, (chunk) => {
        if (!ctrl.signal.aborted) return take(msg, chunk);
        if (chunk.corvane_turn?.id) stopLate(msg, String(chunk.corvane_turn.id), line);
      });
    } catch (error) {
      if (!(error instanceof Unheard)) throw error;
      broke = { error };
    }
    if (broke?.said) throw broke.error;
    if (broke && !msg.turn) {
      const { error } = broke;
      const turn = await findTurn(msg, signal).catch((unfound) => {
        throw unfound instanceof Unheard ? error : unfound;
      });
      if (ctrl.signal.aborted) stopLate(msg, turn, line);
      msg.turn = turn;
      later().store.saveChat(true);
    }
    signal.throwIfAborted();
    if (broke && !(await recoverTurn(msg, signal))) throw broke.error instanceof Unheard ? cutOff() : broke.error;
    refuseHalf(msg);
  }

  function stopLate(reply: ReplyMessage, turn: string, line: AbortController): void {
    reply.turn = turn;
    stop(turn);
    line.abort();
  }

  /** Without the ask's signal, or Stop would cancel its own message. */
  function stop(id: string): void {
    stopTurn(storage.apiJSON, id).catch(() => {}); // the chat has let go of it
  }

  /** Null for a whole reply. */
  async function read(answer: Response, hear: (chunk: ChatChunk) => void): Promise<Broke | null> {
    let said: { error: unknown; said: true } | null = null;
    try {
      const whole = await MerroChat.readSSE(answer, (chunk) => {
        try {
          hear(chunk);
        } catch (error) {
          said = { error, said: true };
          throw error;
        }
      });
      return whole ? null : { error: cutOff() };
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

  /** Asks the server for the turn that the message began. Throws what is known where it has none. */
  async function findTurn(reply: ReplyMessage, signal: AbortSignal): Promise<string> {
    const began = performance.now();
    const isWithin = (ms: number) => performance.now() - began < ms;
    reply.recovering = true;
    later().log.queueLive();
    try {
      while (reply.sentAs && isWithin(ASK_FOR_MS)) {
        const run = await runOf(storage.apiJSON, reply.sentAs, signal).catch(() => "away" as const);
        signal.throwIfAborted();
        if (run === null) break;
        if (run !== "away" && run.turn) return run.turn;
        if (run !== "away" && !isWithin(COMES_WITHIN_MS)) throw new NotSent(NEVER_CAME);
        await pause(LOOK_EVERY_MS, signal);
      }
      throw new Unheard();
    } finally {
      delete reply.recovering;
      later().log.queueLive();
    }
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
    if (!msg.sentAs && !msg.turn) throw new NotSent(NEVER_CAME); // the page was closed before
    msg.turn ??= await findTurn(msg, ctrl.signal);
    if (!(await recoverTurn(msg, ctrl.signal, 0))) throw cutOff();
    refuseHalf(msg);
  }

  return { ask, takeUp, stop };
}

const cutOff = (): Error => new Error(CUT_OFF);

function refuseHalf({ content, reasoning, finish }: ReplyMessage): void {
  if (!content && !reasoning) throw new Error("Merro sent an empty reply.");
  if (finish === "length") throw cutOff(); // the model had no room for more
}

function fill(reply: ReplyMessage, { content, usage_known, usage, account }: Record<string, unknown>): void {
  if (typeof content === "string" && content.length >= reply.content.length) reply.content = content;
  if (usage_known === true && isRecord(usage)) reply.usage = usage;
  if (isRecord(account) && Array.isArray(account.lines)) reply.account = account as TurnAccount;
}
