import { joinPath } from "../../base";
import { AGENT_COPY } from "../routes/documents";
import { isBelow, slug } from "../routes/paths";
import { pageFiles } from "./page-files";
import { nextTime } from "./records";

/** The copy on this computer of the agent project last open, written here whatever answers the storage API. */
export const merroCopy = {
  ROOT: AGENT_COPY,

  /** Keeps the files as the new copy. The last copy goes only once the new one is whole. */
  async keep(name: string, files: readonly { name: string; blob?: Blob | null }[]): Promise<string> {
    const folder = `${AGENT_COPY}/${nextTime()}-${slug(name) || "project"}`;
    for (const file of files) {
      const path = joinPath("/", file.name).replace(/^\//, "");
      if (path === "" || file.name.split("/").includes("..") || !file.blob) continue;
      await pageFiles.write(`${folder}/${path}`, file.blob, "anything");
    }
    const all = await pageFiles.under(AGENT_COPY);
    const older = new Set(all.map(({ path }) => path.split("/", 3).join("/")).filter((other) => other !== folder));
    for (const other of older) await pageFiles.removeFolder(other);
    return folder;
  },

  clear: async (): Promise<void> => void (await pageFiles.removeFolder(AGENT_COPY)),
  has: (path: string): boolean => isBelow(AGENT_COPY, path),
};
