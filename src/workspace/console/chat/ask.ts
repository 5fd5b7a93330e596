import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import type { Asking } from "./parts";

/** To come. */
export function createAsking(_host: ConsoleHost, _later: Later): Asking {
  return {
    live: null,
    answering: false,
    sentAt: 0,
    connected: () => false,
    askMerro: async () => {},
    askFresh: () => false,
    freshProgress: () => ({ running: false }),
    learnFromDemo: async () => {},
    userContent: ({ text }) => text,
    upload: async () => [],
    stopLive: () => {},
    sendMode: () => "send",
    liveJob: () => null,
    showSend: () => {},
    add: () => {},
  };
}
