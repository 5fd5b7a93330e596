import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import type { ProjectWords } from "./parts";

/** To come. */
export function createProjectWords(_host: ConsoleHost, _later: Later): ProjectWords {
  return {
    projectContext: () => [],
    tagInContext: () => ({ event: "", lot: "" }),
    tagInText: (text) => ({ text, shown: text }),
    sendTagIn: () => {},
  };
}
