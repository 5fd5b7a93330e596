import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import type { Connection } from "./parts";

/** To come. */
export function createConnection(_host: ConsoleHost, _later: Later): Connection {
  return {
    merroState: {
      state: "none",
      cause: "",
      label: "Merro not connected",
      hint: "Merro works through your firm's Corvane server: open Corvane from its address to connect.",
      busy: false,
    },
    checkMerro: async () => {},
    merroTooOld: () => {},
    merroWake: async () => false,
  };
}
