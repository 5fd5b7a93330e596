import type { BrowserWindow } from "electron";
import type { Platform } from "../types";

const BOX = { title: "Corvane", defaultId: 0, noLink: true };

/**
 * A page that isn't done saving asks to stay. A browser then puts the question to its user; this platform would keep the
 * window open without a word. True when the user leaves all the same.
 */
export function leavesUnsaved({ dialog }: Pick<Platform, "dialog">, window: BrowserWindow): boolean {
  const [message, detail] = ["Leave Corvane?", "Changes you made may not be saved."];
  const buttons = ["Stay", "Leave"];
  return dialog.showMessageBoxSync(window, { ...BOX, type: "question", message, detail, buttons, cancelId: 0 }) === 1;
}

/**
 * The main window's page broke down, and its buttons with it: without a word its user could neither go on nor close the
 * window. True when the page is to be loaded again.
 */
export async function startsAgain({ dialog }: Pick<Platform, "dialog">, window: BrowserWindow): Promise<boolean> {
  const [message, detail] = ["Corvane stopped working.", "What it had saved is kept."];
  const buttons = ["Reload", "Close"];
  const asked = dialog.showMessageBox(window, { ...BOX, type: "error", message, detail, buttons, cancelId: 1 });
  return (await asked).response === 0;
}
