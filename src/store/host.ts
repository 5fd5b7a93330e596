import type { BuildRecord, DesktopBridge } from "../base/types";
import type { EarlyAnswers } from "./early";

/** What a page may find on its window beside the store: the build record, the desktop's bridge and the dialogs. */
export interface Host {
  CORVANE_BUILD?: BuildRecord;
  CorvaneDesktop?: DesktopBridge;
  Dialogs?: Dialogs;
  corvaneEarly?: EarlyAnswers;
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
