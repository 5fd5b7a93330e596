import type { Later } from "../../context";
import type { ConsoleHost } from "../../types";

const CARRIES_ON = "Merro carries on with this job in Auto mode. Merro › Jobs shows how it's going, and stops it.";

/** Empties the conversation. An Auto job is let go, not stopped. */
export function createClear({ chat, storage, toast }: Pick<ConsoleHost, "chat" | "storage" | "toast">, later: Later) {
  return (): void => {
    const { asking, store, log, auto, errands } = later();
    const letGo = asking.liveJob() !== null;
    if (letGo) asking.letGo();
    else asking.stopLive();
    // Also what another tab has on its way: this chat won't find it any more.
    for (const message of store.messages) if (message.role === "user") errands.stop(message, "clear");

    store.messages = [];
    store.saveChat();
    store.noteCleared(); // in a full storage the emptied chat has made room for it
    log.renderChat();
    chat.input.focus({ preventScroll: true });
    auto.startOver();
    void endTask();
    if (letGo) toast(CARRIES_ON);
  };

  /** A conversation that starts over is on no menu task. */
  async function endTask(): Promise<void> {
    const { asking, store, taskStrip } = later();
    if (!asking.agentAnswers()) return;
    const json = { ...store.taskWhere(), task: null };
    await storage.apiJSON("chat/task", { method: "POST", json }).catch(() => null); // the strip shows what holds
    void taskStrip.showMenuTask();
  }
}
