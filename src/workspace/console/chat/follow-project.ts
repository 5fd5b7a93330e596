import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import type { ProjectFollowing } from "./parts";

/** To come. */
export function createFollowing(_host: ConsoleHost, _later: Later): ProjectFollowing {
  return {
    chatHeld: "",
    followProjectChat: () => {},
    carry: () => {},
    noteOtherJobs: async () => {},
    projectJob: () => null,
  };
}
