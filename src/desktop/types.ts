import type * as Electron from "electron";

/**
 * The parts of the platform that the app uses. Only `main.ts` and `preload.ts` import the platform itself, so that all the
 * rest runs in a test with a stand-in.
 */
export type Platform = Pick<
  typeof Electron,
  | "app"
  | "autoUpdater"
  | "BrowserWindow"
  | "dialog"
  | "ipcMain"
  | "Menu"
  | "net"
  | "protocol"
  | "safeStorage"
  | "screen"
  | "session"
  | "shell"
  | "WebContentsView"
>;

/** The process that the app runs in. */
export type Host = Pick<NodeJS.Process, "argv" | "execArgv" | "env" | "platform" | "pid" | "cwd" | "exit" | "on">;
