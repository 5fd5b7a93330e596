import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import type { Jobs } from "./parts";

/** To come. */
export function createJobs(_host: ConsoleHost, _later: Later): Jobs {
  return {
    canAuto: () => false,
    startJob: async () => ({ chat: true }),
    jobPost: async () => null,
  };
}
