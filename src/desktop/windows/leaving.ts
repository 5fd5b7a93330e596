import type { BrowserWindow } from "electron";
import type { Platform } from "../types";

/**
 * A page that isn't done saving asks to stay. A browser then puts the question to its user; this platform would keep the
 * window open without a word. True when the user leaves all the same.
 */
export function leavesUnsaved({ dialog }: Pick<Platform, "dialog">, window: BrowserWindow): boolean {
  const answer = dialog.showMessageBoxSync(window, {
    type: "question",
    title: "Corvane",
    message: "Leave Corvane?",
    detail: "Changes you made may not be saved.",
    buttons: ["Stay", "Leave"],
    defaultId: 0,
    cancelId: 0,
    noLink: true,
  });
  return answer === 1;
}
