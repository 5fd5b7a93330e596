/** What a page may find on its window beside the store: the build record, the desktop's bridge and the dialogs. */
export interface Host {
  CORVANE_BUILD?: { offline?: boolean; viewer?: boolean; merro?: unknown };
  CorvaneDesktop?: Bridge;
  Dialogs?: Dialogs;
}

export interface Bridge {
  merroRequest?(request: ShellRequest): Promise<ShellAnswer | null | undefined>;
  merroRead?(stream: unknown): Promise<{ text?: string; done?: boolean } | null | undefined>;
  merroCancel?(stream: unknown): unknown;
}

export interface ShellRequest {
  method: string;
  path: string;
  active: boolean;
  json?: string;
  bytes?: Uint8Array;
}

export interface ShellAnswer {
  status?: number;
  mime?: string;
  text?: string;
  bytes?: Uint8Array;
  stream?: unknown;
  error?: string;
  say?: string;
}

interface Dialogs {
  prompt(options: {
    title: string;
    label: string;
    ok?: string;
    hint?: string;
    maxLength?: number;
  }): Promise<string | null>;
  choose(options: {
    title: string;
    body: string;
    choices: { label: string; value: unknown; primary?: boolean }[];
  }): Promise<unknown>;
}

/** Looked up at each use: the page's entry and the desktop shell put these there in their own time. */
export const host = (): Host => globalThis as Host;
