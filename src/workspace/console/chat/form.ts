import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import type { ChatForm } from "./parts";

/** To come. */
export function createForm(_host: ConsoleHost, _later: Later): ChatForm {
  return {
    pending: [],
    renderFiles: () => {},
    autosize: () => {},
    giveBack: () => {},
    whichProject: async () => true,
    tooOldForMerro: () => false,
  };
}
