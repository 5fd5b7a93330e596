import type { ApiJSON } from "../../store/types";
import type { ReplyMessage } from "../reply/types";

/** What the Costs window takes. */
export interface MerroCostsDeps {
  el: HTMLElement;
  apiJSON: ApiJSON;
  isOpen?(): boolean;
}

export interface CostsHandle {
  look(): void;
  /** Looks once, shortly after the last of many calls: the windows changed. */
  nudge(): void;
  readonly data: unknown;
}

/** What the Workers and Spend windows take. */
export interface SideWindowDeps {
  el: HTMLElement;
  api: ApiJSON;
  isOpen?(): boolean;
  trainer?: boolean;
  /** The open project's files. */
  project?(): { map?: string | null; chain?: string | null };
}

export interface SideWindowHandle {
  refresh(): void;
  readonly current: unknown;
}

export interface MerroWorkDeps {
  el: HTMLElement;
  api: ApiJSON;
  /** Opens the window if it is closed. */
  onOpen(): void;
  /** The chat's newest reply that has a turn or a work record. */
  latest(): ReplyMessage | null;
  labelOf(reply: ReplyMessage): string;
  copy(text: string): Promise<boolean>;
  toast(text: string, isError?: boolean): unknown;
}

export interface WorkHandle {
  /** Shows this turn, and follows the latest no longer. */
  show(turn: string, label: string): void;
  /** This reply streams now. */
  follow(reply: ReplyMessage): void;
  current(): string | null;
  text(): string;
}

export interface MonitorWindow<Deps, Handle> {
  attach(deps: Deps): Handle;
}

/** A turn from the inside, as a trainer's server answers it. Times are epoch seconds. */
export interface TurnWork {
  running?: boolean;
  ended?: string;
  started?: number;
  seconds?: number;
  auto_continue?: boolean;
  billed?: BilledUse;
  usage?: Record<string, number>;
  events?: WorkEvent[];
  next?: number;
}

export interface BilledUse {
  requests?: number;
  input_tokens?: number;
  cache_read_tokens?: number;
  cache_write_tokens?: number;
  output_tokens?: number;
  usd?: number;
  overlapped?: boolean;
  error?: unknown;
}

/** "reasoning", "reply", "step", "step_end", "error", "note", "held", "account", "usage", or a newer server's own. */
export interface WorkEvent {
  type: string;
  t: number;
  /** Numbers a run of thinking or of the reply's words; each version holds the whole run. */
  n?: number;
  text?: string;
  id?: string;
  kind?: string;
  seen?: string;
  tool?: string;
  label?: string;
  status?: string;
  detail?: string;
  account?: { lines?: { m: string; t: string }[] };
  usage?: Record<string, number>;
  event?: string;
  data?: unknown;
}
