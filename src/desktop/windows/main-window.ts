import type { BrowserWindow, WebContents } from "electron";
import type { Messages } from "../bridge/messages";

export type MainWindow = ReturnType<typeof createMainWindow>;

/** The one main window, whose page is the whole workspace. Null before it is made and once it has closed. */
export function createMainWindow() {
  let held: BrowserWindow | null = null;
  const window = () => (held && !held.isDestroyed() ? held : null);
  const page = (): WebContents | null => {
    const contents = window()?.webContents;
    return contents && !contents.isDestroyed() ? contents : null;
  };
  return {
    window,
    page,
    set(given: BrowserWindow | null): void {
      held = given;
    },
    /** Tells the page. False when there is none to hear it. */
    send<Name extends keyof Messages>(name: Name, ...message: Messages[Name]): boolean {
      const contents = page();
      contents?.send(`corvane:${name}`, ...message);
      return contents !== null;
    },
    /** Brings it back and to the front. */
    raise(): void {
      const shown = window();
      if (shown?.isMinimized()) shown.restore();
      shown?.show();
      shown?.focus();
    },
  };
}
