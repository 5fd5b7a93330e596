import type { ReplyMessage } from "../../../../agent/types";
import type { Later } from "../../context";
import type { ChatMessage } from "../../types";
import type { ChatStore } from "../parts";
import { isReply, isUnfinished, isUnsentAt } from "../replies";
import { clears } from "./cleared";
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
    const { messages, isBehind } = withOwn(store.readChat(store.chatAt), store, asking.live?.msg);
    store.messages = messages;
    if (isBehind) store.saveChat();
    isNews = true;
    show();
  }

  function show(): void {
    if (!isNews || document.hidden) return;
    isNews = false;
    later().log.renderChat();
    void later().follower.resumeJob();
  }

  /** This tab may have kept its chat again before it heard that the other one had emptied it. */
  function hearCleared(): void {
    const { store, asking, errands } = later();
    const since = store.whenCleared();
    const { live } = asking;
    if (live && live.msg.at <= since) {
      if (live.question) errands.stop(live.question, "clear"); // the other one may not have known of it
      asking.letGo();
    }
    const { messages } = withOwn(store.readChat(store.chatAt), store, asking.live?.msg);
    store.messages = messages.filter(({ at }) => at > since);
    if (store.messages.length < messages.length) store.saveChat(true);
    isNews = true;
    show();
  }

  addEventListener("storage", (event) => {
    const { store } = later();
    if (event.key === PREFIX + store.chatKey(store.chatAt)) readAgain();
    else if (clears(event, store.chatAt)) hearCleared();
  });
  document.addEventListener("visibilitychange", show);
}

/**
 * The other tab's chat, in it the reply under way here and its question. A tab that was busy may have kept its chat
 * before it heard what was last said here: that stays too, unless it emptied the chat, or took it along to another project.
 */
function withOwn(theirs: readonly ChatMessage[], { messages: ours, isOwn }: ChatStore, live?: ReplyMessage) {
  const place = live ? ours.indexOf(live) : -1;
  const pair = new Set(place < 0 ? [] : ours.slice(Math.max(0, place - 1), place + 1));
  const here = new Map(ours.map((message) => [keyOf(message), message]));
  const there = new Set(theirs.map(keyOf));
  const isEmptied = theirs.every(({ role }) => role === "note");
  const isCut = ({ at }: ChatMessage) => at < theirs[0]!.at; // a full storage keeps the newest alone

  let isBehind = false;
  const joined = theirs.map((message) => {
    const own = here.get(keyOf(message));
    if (!own || pair.has(own)) return own ?? message;
    if (!isLater(own, message)) return message;
    isBehind = true;
    return own;
  });
  const isMissed = (message: ChatMessage, place: number) =>
    !isEmptied && !isCut(message) && isOwn(message) && !isUnsentAt(ours, place); // that one may have been sent there
  const missing = ours.filter(
    (message, place) => !there.has(keyOf(message)) && (pair.has(message) || isMissed(message, place)),
  );
  isBehind ||= missing.some((message) => !pair.has(message));
  return { messages: [...joined, ...missing], isBehind };
}

/** The reply ended here, and the other tab still has its beginning. */
const isLater = (own: ChatMessage, theirs: ChatMessage): boolean =>
  isReply(own) && isReply(theirs)
    ? isUnfinished(theirs) && !isUnfinished(own)
    : own.role === "user" && theirs.role === "user" && !own.errand && !!theirs.errand;
