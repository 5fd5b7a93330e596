import type { FileInfo } from "../../store/types";
import type { ProgressState, StepKind } from "../progress/types";
import type { AutoJob } from "../words/types";

// A reply's record, and what the agent's server sends to fill it.

/** One reply of the agent in the chat. `applyChunk` fills it; what a later field says of `content` holds to the letter. */
export interface ReplyMessage {
  role: "merro";
  /** The words exactly as the agent wrote them: reasoning and tool blocks, MEDIA lines, action lines and all. */
  content: string;
  /** When the reply began, in milliseconds. */
  at: number;
  /** It is still coming in. Never kept. */
  streaming?: boolean;
  /** The agent is reasoning now. Never kept. */
  thinking?: boolean;
  /** The line dropped, and the server is asked how the turn went on. */
  recovering?: boolean;
  /** The chat turn's id on the server. */
  turn?: string;
  /** The work record of an Auto job's latest turn, on a trainer's server. */
  work?: string;
  model?: string;
  usage?: Record<string, unknown>;
  steps?: ReplyStep[];
  /** One for each turn of an Auto job; none on a plain chat turn. */
  parts?: TurnPart[];
  account?: TurnAccount;
  /** Kept in the trainer edition alone. */
  reasoning?: string;
  finish?: string;
  /** What the reply's work has added to the project. */
  prog?: ProgressState;
  /** The Auto job that this reply follows. */
  job?: AutoJob;
  /** The maps that an action line opened while the reply streamed. */
  opened?: string[];
  stopped?: boolean;
  error?: string;
  /** From the send, uploads not counted, to the reply's end, in milliseconds. */
  elapsed?: number;
  actionsRun?: boolean;
  /** How many of its actions an earlier end of its job saw to. */
  actionsDone?: number;
  /** The line's id in the server's chat log, and whether the server has it. */
  id?: string;
  synced?: boolean;
}

/** One of the agent's steps, in plain words. The server adds fields of its own, which stay. */
export interface ReplyStep {
  id: string;
  status?: "running" | "completed" | (string & {});
  icon?: string;
  text?: string;
  detail?: string;
  kind?: StepKind | (string & {});
  label?: string;
  title?: string;
  name?: string;
  [field: string]: unknown;
}

/** What the agent did in a turn, written by the server from its own records. */
export interface TurnAccount {
  /** Epoch seconds. */
  at?: number;
  seconds?: number;
  steps?: number;
  lines?: AccountLine[];
  /** On an Auto job's account. */
  turn?: number;
}

export interface AccountLine {
  /** ok, warn, next, dot or dim. */
  m: string;
  t: string;
}

/** An Auto job's turn: the reply's words, steps and reasoning from these places on. */
export interface TurnPart {
  turn: number;
  /** In milliseconds, where the server said. */
  at: number | null;
  c0: number;
  s0: number;
  r0: number;
  account?: TurnAccount;
}

/** One object of the chat stream, and one event of an Auto job. */
export interface ChatChunk {
  error?: string | { message?: string; detail?: string };
  model?: string;
  corvane_turn?: { id: string | number };
  corvane_work?: { id: string | number };
  usage?: Record<string, unknown>;
  corvane_status?: string;
  corvane_job?: { status?: string; turn?: number; at?: number };
  corvane_account?: TurnAccount;
  corvane_step?: ReplyStep;
  choices?: ChatChoice[];
}

export interface ChatChoice {
  delta?: ChatDelta;
  message?: ChatDelta;
  finish_reason?: string | null;
}

interface ChatDelta {
  content?: string | null;
  reasoning_content?: string | null;
  reasoning?: string | null;
}

/** A stretch of a reply's text. `open`: its closing tag hasn't come. */
export interface Segment {
  type: "text" | "think" | "tool_call" | "tool_response";
  text: string;
  open?: boolean;
}

/** A file that a reply hands over. `explicit`: it was named as one, not only mentioned in code style. */
export interface FileRef {
  path: string;
  explicit: boolean;
}

/** What a reply asks the page to do. */
export interface ReplyAction {
  action: string;
  args: Record<string, unknown>;
}

export type FileKind = "map" | "pdf" | "img" | "sheet" | "other";

// Links into the open project.

/** The open project's things that a reply can name. */
export interface ProjectIndex {
  /** By id; ids come from files. */
  lots: ReadonlyMap<string, { name: string; flow: boolean; map: boolean }>;
  monuments: readonly { id: string; name: string }[];
  lines: readonly { id: string; name: string }[];
  deeds: readonly { id: string; book?: string | number; page?: string | number }[];
  /** Null with no chain open: then nothing is checked. */
  known: KnownFacts | null;
}

/** What the open chain says. */
export interface KnownFacts {
  /** "book/page". */
  bookPages: ReadonlySet<string>;
  numbers: ReadonlySet<string>;
  dates: ReadonlySet<string>;
  owners: ReadonlySet<string>;
}

/** An instrument as the check of stated facts reads it. Fields come from files, and may hold anything. */
export type InstrumentFacts = Partial<
  Record<
    "book" | "page" | "number" | "docket" | "date" | "recorded" | "signed" | "grantor" | "grantee",
    string | number | null
  >
>;

/** `ref` is a kind, "/" and an id. Texts are escaped already. */
export interface ProjectLinker {
  title(ref: string): string;
  missing(ref: string): boolean;
  autolink(text: string, make: (words: string, ref: string, title: string) => string): string;
  flag(text: string, mark: (words: string) => string): string;
}

/** The agent's replies: read, drawn, and linked into the project. Markup that comes out is safe to show. */
export interface MerroChat {
  /** Calls `handler` with each chunk in order. True when the stream came to its proper end. */
  readSSE(response: Response, handler: (chunk: ChatChunk) => void): Promise<boolean>;
  /** Throws on an error chunk. */
  applyChunk(reply: ReplyMessage, chunk: ChatChunk): void;
  /** An earlier reply's text as it goes back to the agent. */
  forMerro(text: string): string;
  setThinking(on: boolean): void;
  replyHTML(reply: ReplyMessage): string;
  accountHTML(account: TurnAccount | null | undefined, open?: boolean): string;
  foldLabel(steps?: number, seconds?: number): string;
  spanWords(seconds: number): string;
  setFoldsOpen(on: boolean): void;
  fileRefs(content: string): FileRef[];
  stripMedia(text: string): string;
  baseName(path: string): string;
  fileKind(file: Pick<FileInfo, "name"> & Partial<FileInfo>): FileKind;
  actions(content: string): ReplyAction[];
  stripActions(text: string): string;
  md(text: string): string;
  esc(value: unknown): string;
  linker(index: ProjectIndex): ProjectLinker;
  known(events: readonly InstrumentFacts[], texts: readonly string[]): KnownFacts;
  /** What gives the open project's linker, asked at each stretch of words; anything but a function ends that. */
  setRefs(refs: (() => ProjectLinker) | null): void;
}
