import { MerroChat } from "../../agent/replies";
import { keepFocus } from "../../frame";
import { continueAfterReload } from "./connection/after-reload";
import type { ConsoleParts } from "./context";
import type { ConsoleHost } from "./types";

const CHECK_MS = 60_000;

/** Starts what runs by itself, once every part stands: what waits for the store, the timers, the first drawing. */
export function start(host: ConsoleHost, parts: ConsoleParts): void {
  const { signIn, connection, log, auto, asking, jobDialogs } = parts;
  const { el, input } = host.chat;
  MerroChat.setThinking(host.edition.TRAINER);
  MerroChat.setFoldsOpen(host.settings.get<unknown>("merroFoldsOpen", false) === true);
  keepFocus(el, { rest: () => input });
  continueAfterReload(host, parts);
  signIn.merroSignInChat();
  log.renderChat();
  void host.storage.init().then(async ({ server }) => {
    auto.showAuto();
    void connection.checkMerro();
    if (!server || !host.edition.MERRO) return;
    setInterval(connection.checkMerro, CHECK_MS);
    log.renderChat();
    void jobDialogs.startLeft();
    await asking.resume();
  });
}
