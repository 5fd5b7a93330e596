import type { WindowState } from "../../base/types";
import type { OpenedMessage } from "../shell/open-files";

/** What the page is told without having asked: each message by its name, and what comes with it. */
export interface Messages {
  "merro-state": [step: { state: string; say: string }];
  "open-file": [file: OpenedMessage];
  "popout-state": [id: string, state: Partial<WindowState>];
  update: [update: { state: string; version: string }];
  web: [tab: Record<string, unknown>];
  "window-state": [state: Partial<WindowState>];
}
