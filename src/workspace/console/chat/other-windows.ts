import type { Later } from "../context";
import { PREFIX } from "./keeping";

/**
 * The owner may have the same chat open in another tab. What is written there is read here too: else the next time this
 * one is kept, those words would be gone, and the next message here would start a second job beside the one there.
 */
export function hearOtherWindows(later: Later): void {
  let isOld = false;

  function readAgain(): void {
    const { store, asking, log, follower } = later();
    if (!isOld || document.hidden || asking.live) return;
    isOld = false;
    store.messages = store.readChat(store.chatAt);
    log.renderChat();
    void follower.resumeJob();
  }

  addEventListener("storage", ({ key }) => {
    const { store } = later();
    isOld ||= key === PREFIX + store.chatKey(store.chatAt);
    readAgain();
  });
  document.addEventListener("visibilitychange", readAgain);
}
