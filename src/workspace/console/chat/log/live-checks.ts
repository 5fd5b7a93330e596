import type { ReplyMessage } from "../../../../agent/types";
import type { Later } from "../../context";
import type { ChatLiveForChecks } from "../../types";

/** A reply drawn as if it streamed, for automated checks. Nobody is asked. */
export function createLiveChecks(later: Later<"asking" | "store" | "log">): ChatLiveForChecks {
  return {
    start(text) {
      const { asking, store, log } = later();
      const msg: ReplyMessage = { role: "merro", content: text, at: Date.now(), streaming: true };
      store.messages.push(msg);
      asking.live = { msg, ctrl: new AbortController() };
      log.renderChat();
      return true;
    },
    add(text) {
      const { asking, log } = later();
      if (!asking.live) return;
      asking.live.msg.content += text;
      log.queueLive();
    },
    redraw: () => later().log.queueLive(),
    end() {
      const { asking, store, log } = later();
      if (!asking.live) return;
      store.messages = store.messages.filter((message) => message !== asking.live!.msg);
      asking.live = null;
      log.renderChat();
    },
  };
}
