import type { IpcMainInvokeEvent } from "electron";
import { ORIGIN } from "../shell/scheme";
import type { Platform } from "../types";
import type { MainWindow } from "../windows/main-window";

/** Registers the work behind one of the bridge's channels. Only the main window's own page is answered. */
export type Handle = (channel: string, work: (...args: never[]) => unknown) => void;

export function createHandle({ ipcMain }: Pick<Platform, "ipcMain">, main: Pick<MainWindow, "page">): Handle {
  const isAllowed = ({ sender, senderFrame }: IpcMainInvokeEvent): boolean =>
    sender === main.page() && senderFrame?.parent === null && senderFrame.url.startsWith(ORIGIN);

  return (channel, work) =>
    ipcMain.handle(`corvane:${channel}`, (event, ...args) => {
      if (!isAllowed(event)) throw new Error("Not allowed.");
      return work(...(args as never[]));
    });
}
