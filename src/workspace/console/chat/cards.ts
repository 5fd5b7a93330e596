import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import type { FileCards } from "./parts";

/** To come. */
export function createCards(_host: ConsoleHost, _later: Later): FileCards {
  return {
    filesFor: () => {},
    fileCard: () => document.createElement("div"),
    openProjectOf: async () => {},
    projectRefs() {
      throw new Error("No project is open.");
    },
    showRef: () => {},
  };
}
