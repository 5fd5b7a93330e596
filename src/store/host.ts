import type { BuildRecord, DesktopBridge } from "../base/types";
import type { EarlyAnswers } from "./early";

/** What a page may find on its window beside the store: the build record and the desktop's bridge. */
export interface Host {
  CORVANE_BUILD?: BuildRecord;
  CorvaneDesktop?: DesktopBridge;
  corvaneEarly?: EarlyAnswers;
}

/** Looked up at each use: the page's entry and the desktop shell put these there in their own time. */
export const host = (): Host => globalThis as Host;
