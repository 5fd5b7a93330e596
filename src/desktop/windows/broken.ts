import type { BrowserWindow } from "electron";
import type { Platform } from "../types";

/**
 * The main window's page broke down, and its buttons with it: without a word its user could neither go on nor close the
 * window. True when the page is to be loaded again.
 */
export async function startsAgain({ dialog }: Pick<Platform, "dialog">, window: BrowserWindow): Promise<boolean> {
  const { response } = await dialog.showMessageBox(window, {
    type: "error",
    title: "Corvane",
    message: "Corvane stopped working.",
    detail: "What it had saved is kept.",
    buttons: ["Reload", "Close"],
    defaultId: 0,
    cancelId: 1,
    noLink: true,
  });
  return response === 0;
}
