import type { BrowserWindow } from "electron";
import type { WindowState } from "../../base/types";

export const stateOf = (window: BrowserWindow | null | undefined): Partial<WindowState> =>
  window && !window.isDestroyed() ? { maximized: window.isMaximized(), fullscreen: window.isFullScreen() } : {};

/** A press on one of the buttons that the page draws in place of the system's. */
export function control(window: BrowserWindow | null | undefined, action: string): Partial<WindowState> {
  if (!window || window.isDestroyed()) return {};
  if (action === "minimize") window.minimize();
  else if (action === "maximize") {
    if (window.isFullScreen()) window.setFullScreen(false);
    else if (window.isMaximized()) window.unmaximize();
    else window.maximize();
  }
  return stateOf(window);
}

/** Calls back whenever the window's state changes by itself or by its user. */
export function onState(window: BrowserWindow, tell: () => void): void {
  window.on("maximize", tell);
  window.on("unmaximize", tell);
  window.on("enter-full-screen", tell);
  window.on("leave-full-screen", tell);
}
