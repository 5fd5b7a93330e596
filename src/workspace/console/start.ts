import type { ConsoleParts } from "./context";
import type { ConsoleHost } from "./types";

/** Starts what runs by itself, once every part stands: what waits for the store, the timers, the first drawing. */
export function start(host: ConsoleHost, parts: ConsoleParts): void {
  parts.signIn.merroSignInChat();
  parts.log.renderChat();
  void host.storage.init().then(async ({ server }) => {
    parts.auto.showAuto();
    if (!server || !host.edition.MERRO) return;
    void parts.connection.checkMerro();
    parts.log.renderChat();
    await parts.asking.resume();
  });
}
