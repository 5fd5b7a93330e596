import { join } from "node:path";
import type { BrowserWindowConstructorOptions } from "electron";
import type { Copy } from "../shell/copy";

/** A page gets nothing of the platform, and no way to it. */
export const SAFE_PAGE = {
  contextIsolation: true,
  sandbox: true,
  nodeIntegration: false,
  nodeIntegrationInWorker: false,
  nodeIntegrationInSubFrames: false,
  webviewTag: false,
  webSecurity: true,
  allowRunningInsecureContent: false,
  navigateOnDragDrop: false,
  spellcheck: false,
};

/** What every window of the app has. */
export const windowOptions = ({ DEV, APP_DIR }: Copy, platform: string): BrowserWindowConstructorOptions => ({
  backgroundColor: "#fbfbf7",
  icon: join(APP_DIR, "icon.png"),
  titleBarStyle: "hidden",
  // The page then knows where macOS draws its buttons over the bar. Elsewhere the page draws its own.
  titleBarOverlay: platform === "darwin",
  autoHideMenuBar: true,
  webPreferences: {
    ...SAFE_PAGE,
    devTools: DEV,
    // Its timers keep time while it is minimised, and the page works on in windows of its own.
    backgroundThrottling: false,
  },
});
