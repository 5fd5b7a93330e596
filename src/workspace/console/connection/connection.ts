import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import type { Connection } from "./parts";

/** To come: what the header says, the causes, and the way back. */
export function createConnection({ storage }: ConsoleHost, later: Later): Connection {
  const merroState: Connection["merroState"] = {
    state: "none",
    cause: "",
    label: "Merro not connected",
    hint: "Merro works through your firm's Corvane server: open Corvane from its address to connect.",
    busy: false,
  };
  return {
    merroState,
    checkMerro: async () => {
      const health = await storage.apiJSON("health", { noWake: true }).catch(() => null);
      if (!health || health.error) return;
      merroState.state = "ok";
      void later().auto.readAutoNew();
    },
    merroTooOld: () => {},
    merroWake: async () => false,
  };
}
