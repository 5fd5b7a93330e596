import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import type { ChatStore } from "./parts";

/** To come. */
export function createStore(_host: ConsoleHost, _later: Later): ChatStore {
  return {
    messages: [],
    chatAt: "",
    chatKey: (path) => (path ? `chat:${path}` : "chat"),
    chatConv: () => "",
    taskWhere: () => ({ map: "" }),
    projName: (path) => path,
    saveChat: () => {},
    chatFromServer: async () => {},
  };
}
