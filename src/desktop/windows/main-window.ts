import type { BrowserWindow, WebContents } from "electron";
import type { Messages } from "../bridge/messages";

/** The one main window, whose page is the whole workspace. Null before it is made and once it has closed. */
export interface MainWindow {
  window(): BrowserWindow | null;
  /** Its page, while it exists. */
  page(): WebContents | null;
  set(window: BrowserWindow | null): void;
  /** Tells the page. False when there is none to hear it. */
  send<Name extends keyof Messages>(name: Name, ...message: Messages[Name]): boolean;
  /** Brings it back and to the front. */
  raise(): void;
}

export function createMainWindow(): MainWindow {
  let held: BrowserWindow | null = null;
  const window = () => (held && !held.isDestroyed() ? held : null);
  const page = () => {
    const contents = window()?.webContents;
    return contents && !contents.isDestroyed() ? contents : null;
  };
  return {
    window,
    page,
    set(given) {
      held = given;
    },
    send(name, ...message) {
      const contents = page();
      contents?.send(`corvane:${name}`, ...message);
      return contents !== null;
    },
    raise() {
      const shown = window();
      if (shown?.isMinimized()) shown.restore();
      shown?.show();
      shown?.focus();
    },
  };
}
