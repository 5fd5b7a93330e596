import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import type { TaskStrip } from "./parts";

/** To come. */
export function createTaskStrip(_host: ConsoleHost, _later: Later): TaskStrip {
  return {
    showMenuTask: async () => {},
    taskFor: null,
  };
}
