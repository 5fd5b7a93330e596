import type { ReplyMessage } from "../../../agent/types";
import type { Later } from "../context";
import type { ChatMessage } from "../types";
import { keyOf, PREFIX } from "./keeping";

/**
 * The owner may have the same chat open in another tab. What is written there is read here too: else the next time this
 * one is kept, those words would be gone, and the next message here would start a second job beside the one there.
 */
export function hearOtherWindows(later: Later): void {
  let isNews = false;

  /** At once, also where nobody looks: this tab may be about to keep its chat. */
  function readAgain(): void {
    const { store, asking } = later();
    const theirs = store.readChat(store.chatAt);
    store.messages = asking.live ? withOwn(theirs, store.messages, asking.live.msg) : theirs;
    isNews = true;
    show();
  }

  function show(): void {
    if (!isNews || document.hidden) return;
    isNews = false;
    later().log.renderChat();
    void later().follower.resumeJob();
  }

  addEventListener("storage", ({ key }) => {
    const { store } = later();
    if (key === PREFIX + store.chatKey(store.chatAt)) readAgain();
  });
  document.addEventListener("visibilitychange", show);
}

/** The other tab's chat, in it the reply under way here and its question. */
function withOwn(theirs: readonly ChatMessage[], ours: readonly ChatMessage[], live: ReplyMessage): ChatMessage[] {
  const place = ours.indexOf(live);
  const own = ours.slice(Math.max(0, place - 1), place + 1);
  const isSame = (one: ChatMessage) => (other: ChatMessage) => keyOf(one) === keyOf(other);
  return [
    ...theirs.map((message) => own.find(isSame(message)) ?? message),
    ...own.filter((message) => !theirs.some(isSame(message))),
  ];
}
