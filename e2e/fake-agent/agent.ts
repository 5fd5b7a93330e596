import type { IncomingMessage, ServerResponse } from "node:http";
import { account, type Beat, done, reasoning, step, turn, words } from "./beats";
import { Browsers } from "./browsers";
import { ChatLog } from "./chat-log";
import { Jobs } from "./jobs";
import { Runs } from "./runs";
import { Sources } from "./sources";
import { type Line, Turns } from "./turns";

/** A request as the routes get it. */
export interface Asked {
  /** "POST chat". */
  route: string;
  query: URLSearchParams;
  /** Its JSON, else null. */
  // biome-ignore lint/suspicious/noExplicitAny: each route knows what it is sent
  json: any;
  bytes: Buffer;
  headers: IncomingMessage["headers"];
}

/** Another answer than JSON with status 200. */
export class Answer {
  constructor(
    readonly status: number,
    readonly json: unknown,
  ) {}
}

/** A route that writes its answer itself gives nothing. */
export type Route = (agent: Agent, asked: Asked, response: ServerResponse) => unknown;

/**
 * What goes wrong with a request. Nothing is done where it is refused, or its line breaks before it came ("drop"). Else it
 * is done, and then: the line breaks before a byte of the answer ("after") or in its middle ("within"); a gateway answers
 * in the agent's place ("gateway"); no answer ever comes ("never"), or only after so many milliseconds. "twice": it comes
 * twice.
 */
export type Trouble = Answer | "drop" | "after" | "within" | "gateway" | "never" | "twice" | number;

/** The agent that isn't one: what it knows, and what a test has it do next. */
export class Agent {
  readonly log = new ChatLog();
  readonly turns = new Turns(usualReply);
  readonly jobs = new Jobs(this.log, usualJob);
  readonly browsers = new Browsers();
  readonly sources = new Sources();
  /** Each conversation's menu task, by its map or its conversation. */
  readonly tasks = new Map<string, string>();
  readonly runs = new Runs();
  readonly uploads = new Map<string, Buffer>();
  health: Record<string, unknown> = { ok: true };

  /** Every request to the agent's routes, oldest first. */
  readonly asked: Asked[] = [];
  /** Answers that stand in for a route's own. */
  private readonly stands = new Map<string, unknown>();
  private readonly troubles = new Map<string, Trouble[]>();
  /** Nothing is answered, as if the server were off. */
  away = false;

  constructor(readonly isTrainer: boolean) {}

  /** What the next chat turn does. */
  replies(beats: Beat[], line: Line = {}): void {
    this.turns.plays.push({ beats, ...line });
  }

  /** What the next job does, or the same job once it is carried on. */
  works(...beats: Beat[]): void {
    this.jobs.plays.push(beats);
  }

  /** The route's next request fails like this; once more for each call. */
  fails(route: string, trouble: Trouble): void {
    this.troubles.set(route, [...(this.troubles.get(route) ?? []), trouble]);
  }

  /** From now on the route answers this, or what the function gives. */
  answers(route: string, answer: unknown): void {
    this.stands.set(route, answer);
  }

  sent(route: string): Asked[] {
    return this.asked.filter((one) => one.route === route);
  }

  take(asked: Asked): { trouble?: Trouble; stand?: { answer: unknown } } {
    this.asked.push(asked);
    const trouble = this.away ? "drop" : this.troubles.get(asked.route)?.shift();
    return { trouble, stand: this.stands.has(asked.route) ? { answer: this.stands.get(asked.route) } : undefined };
  }
}

const usualReply = (): Beat[] => [
  step("s1", "search", "Searching the registry for the newest deed"),
  600,
  step("s1", "search", "Searched the registry for the newest deed", true),
  reasoning("The newest deed should name the plan."),
  step("s2", "read", "Reading Book 6994, Page 118"),
  900,
  step("s2", "read", "Read Book 6994, Page 118", true),
  ...[
    "The newest deed ",
    "of **Lot 14** is ",
    "in Book 6994, ",
    "Page 118.\n\n",
    "- It names ",
    "Nora Quist.\n",
  ].flatMap((text) => [words(text), 150]),
  account(2, 3, { m: "ok", t: "Read Book 6994, Page 118" }, { m: "next", t: "Find the deed before it" }),
];

const usualJob = ({ turns = 0 }: { turns?: number }): Beat[] => [
  800,
  turn(turns + 1),
  step(`s${turns}a`, "search", "Searching the registry"),
  1500,
  step(`s${turns}a`, "search", "Searched the registry", true),
  words("I found the deed of 1984.\n\n"),
  step(`s${turns}b`, "record", "Recording the chain of title"),
  1500,
  step(`s${turns}b`, "record", "Recorded the chain of title", true),
  words("It is in the chain of title now."),
  done("Every line of the lot reaches the plan that made it."),
];
