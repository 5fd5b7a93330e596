import type { ServerResponse } from "node:http";
import type { ChatChunk, TurnAccount } from "../../src/agent/types";
import type { Beat } from "./beats";

/** One answer to "chat". The agent ends it whether or not anybody still listens. */
export interface Turn {
  id: string;
  running: boolean;
  content: string;
  account: TurnAccount | null;
  /** "done", "stopped" or "error" once it has ended. */
  ended: string;
  /** Everything it said, with the time, for the trainer's windows. */
  said: { t: number; chunk: ChatChunk }[];
}

/** How a reply comes over the line. */
export interface Line {
  /** The turn is at work, and not a byte of it comes until then. */
  silent?: Promise<unknown>;
  /** The bytes are sent in pieces of this many, so that a piece ends within a letter, a tag or a chunk. */
  pieces?: number;
  /** The line breaks after this many bytes: torn down, or ended as if all were said. */
  cut?: { after: number; cleanly?: boolean };
}

export interface Play extends Line {
  beats: Beat[];
}

const STREAM = { "Content-Type": "text/event-stream; charset=utf-8", "Cache-Control": "no-store" };

export class Turns {
  readonly all = new Map<string, Turn>();
  /** What the next turns do; the last one's way is not kept. */
  readonly plays: Play[] = [];
  private readonly lines = new Set<ServerResponse>();

  constructor(private readonly usual: () => Beat[]) {}

  async answer(response: ServerResponse, begun: (turn: string) => void): Promise<void> {
    const { beats, ...line } = this.plays.shift() ?? { beats: this.usual() };
    const turn: Turn = {
      id: `t${this.all.size + 1}`,
      running: true,
      content: "",
      account: null,
      ended: "",
      said: [],
    };
    this.all.set(turn.id, turn);
    begun(turn.id);
    if (!response.headersSent) response.writeHead(200, STREAM);
    this.lines.add(response);
    const wire = wireTo(response, line);
    const say = async (chunk: ChatChunk) => {
      take(turn, chunk);
      await wire.send(`data: ${JSON.stringify(chunk)}\n\n`);
    };
    await line.silent;
    await say({ corvane_turn: { id: turn.id } });
    for (const beat of beats) {
      if (!turn.running) break;
      if (typeof beat === "number") await pause(beat);
      else if (beat instanceof Promise) await beat;
      else if (!("job" in beat)) await say(beat);
    }
    turn.running = false;
    turn.ended ||= "done";
    if (turn.ended === "done") await wire.send("data: [DONE]\n\n");
    response.end();
    this.lines.delete(response);
  }

  /** Says only which turn it is. */
  name(id: string, response: ServerResponse): void {
    response.writeHead(200, STREAM);
    response.end(`data: ${JSON.stringify({ corvane_turn: { id } })}\n\n`);
  }

  /** Tears down every line that a reply comes over. The turns go on. */
  cut(): void {
    for (const line of this.lines) line.destroy();
  }

  stop(id: string): void {
    const turn = this.all.get(id);
    if (!turn?.running) return;
    turn.running = false;
    turn.ended = "stopped";
  }

  /** As "chat/turn" answers it. */
  record(id: string) {
    const turn = this.all.get(id);
    if (!turn) return null;
    const { running, content, account, ended } = turn;
    return { running, content, account, ended, usage_known: true, usage: { output_tokens: content.length } };
  }
}

function take(turn: Turn, chunk: ChatChunk): void {
  turn.said.push({ t: Date.now() / 1000, chunk });
  turn.content += chunk.choices?.[0]?.delta?.content ?? "";
  turn.account = chunk.corvane_account ?? turn.account;
  if (chunk.error) turn.ended = "error";
}

function wireTo(response: ServerResponse, { pieces, cut }: Line) {
  let sent = 0;
  const write = async (bytes: Buffer) => {
    if (response.destroyed || response.writableEnded) return;
    await new Promise<void>((written) => response.write(bytes, () => written()));
    sent += bytes.length;
    if (pieces) await pause(0); // or the system joins them again
  };
  return {
    async send(text: string): Promise<void> {
      let bytes = Buffer.from(text);
      const room = cut ? cut.after - sent : Number.POSITIVE_INFINITY;
      const isLast = bytes.length >= room;
      if (isLast) bytes = bytes.subarray(0, Math.max(0, room));
      for (let at = 0; at < bytes.length; at += pieces ?? bytes.length) {
        await write(bytes.subarray(at, at + (pieces ?? bytes.length)));
      }
      if (!isLast || response.writableEnded || response.destroyed) return;
      if (cut?.cleanly) response.end();
      else response.destroy();
    },
  };
}

export const pause = (ms: number): Promise<void> => new Promise((over) => setTimeout(over, ms));
