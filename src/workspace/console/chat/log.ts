import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import type { ChatLog } from "./parts";

/** To come. */
export function createLog(_host: ConsoleHost, _later: Later): ChatLog {
  return {
    renderChat: () => {},
    queueLive: () => {},
    msgEl: () => document.createElement("div"),
    chatBar: {
      unread: () => {},
      state: { open: 0, hidden: true },
      shown: false,
      setOpen: () => {},
      toggle: () => {},
      setShown: () => {},
    },
    chatLiveForChecks: { start: () => false, add: () => {}, redraw: () => {}, end: () => {} },
  };
}
