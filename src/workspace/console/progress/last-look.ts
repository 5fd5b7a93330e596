import { folderOf, joinPath, recordOf } from "../../../base";
import type { ChainDoc } from "../../../chain/types";
import type { MapDoc } from "../../../deedmap/types";
import type { ConsoleHost } from "../types";

export interface ReadProject {
  map: MapDoc;
  chain: ChainDoc | null;
  /** The chain's. */
  path: string | null;
}

/** A project as its store has it now, whichever is open on the page. */
export async function readProject(
  { apiJSON }: Pick<ConsoleHost["storage"], "apiJSON">,
  at: string,
): Promise<ReadProject> {
  const read = async (what: string, path: string) =>
    recordOf(await apiJSON(`${what}?path=${encodeURIComponent(path)}`, { noWake: true })).doc;
  const map = (await read("deedmap", at)) as MapDoc;
  const path = typeof map.chain === "string" && map.chain ? joinPath(folderOf(at), map.chain) : null;
  return { map, path, chain: path ? ((await read("chain", path)) as ChainDoc) : null };
}
