import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import type { AutoSwitch } from "./parts";

/** To come. */
export function createAuto(_host: ConsoleHost, _later: Later): AutoSwitch {
  return {
    autoOn: false,
    autoNew: null,
    showAuto: () => {},
    setAuto: () => {},
    startOver: () => {},
    readAutoNew: async () => null,
    changeAutoNew: async () => {},
  };
}
