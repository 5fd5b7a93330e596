import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import type { JobFollower } from "./parts";

/** To come. */
export function createFollower(_host: ConsoleHost, _later: Later): JobFollower {
  return {
    followJob: async ({ job }) => job!,
    resumeJob: async () => {},
    stopJob: async () => ({}),
  };
}
