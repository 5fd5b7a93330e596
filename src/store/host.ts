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

/** In the desktop app with an agent's session, requests go through the shell: the page never sees an address. */
export const viaShell = (): boolean => {
  const { CORVANE_BUILD, CorvaneDesktop } = host();
  return Boolean(CORVANE_BUILD?.merro && CorvaneDesktop?.merroRequest);
};
