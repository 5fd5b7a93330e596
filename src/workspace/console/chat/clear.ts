import type { Later } from "../context";
import type { ConsoleHost } from "../types";

const CARRIES_ON = "Merro carries on with this job in Auto mode. Merro › Jobs shows how it's going, and stops it.";

/** Empties the conversation. An Auto job is let go, not stopped. */
export function createClear({ chat, storage, toast }: Pick<ConsoleHost, "chat" | "storage" | "toast">, later: Later) {
  return (): void => {
    const { asking, store, log, auto, following } = later();
    const { live } = asking;
    const letGo = asking.liveJob() !== null;
    if (letGo) {
      live!.ctrl.abort("leave");
      asking.live = null;
      asking.showSend();
    } else asking.stopLive();
    if (live?.starting && live.msg.sentAs) following.owesStop(live.msg); // its chat won't find the job any more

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
