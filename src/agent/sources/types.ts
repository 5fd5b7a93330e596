import type { ApiJSON } from "../../store/types";

/** What the Sources window needs of the page. It knows no chat. */
export interface SourceDeps {
  api: ApiJSON;
  toast(text: string, isError?: boolean, ms?: number): unknown;
  connected(): boolean;
  /** Asks in a conversation of its own; false while a reply runs. */
  askMerro(text: string, options?: FreshAsk): boolean;
  progress(tag: string): FreshProgress;
  /** Opens a source in the agent's browser for a demonstration; null where that can't be. */
  showMerro: ((source: { id: string; url: string; name: string; kind?: string; kind_name?: string }) => unknown) | null;
  showChat(): void;
  openDocument(path: string, name?: string): void;
}

export interface FreshAsk {
  /** What `progress` is asked by. */
  tag?: string;
  /** The words that the chat shows in place of the text. */
  shown?: string;
  task?: string;
  taskRef?: string;
}

/** `started` in milliseconds; `step` the agent's latest step in words. */
export type FreshProgress = { running: false } | { running: true; started: number; step: string };
