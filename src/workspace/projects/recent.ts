import { folderOf } from "../../base";
import type { Workspace } from "../context";

/** One entry of File › Open recent. */
export interface RecentProject {
  map: string;
  title: string;
  /** When it was opened, in milliseconds since 1970. */
  at: number;
  /** On this device, or with the agent. Absent in entries from before there were places. */
  place?: "device" | "merro";
}

export interface RecentProjects {
  list(): RecentProject[];
  add(map: string): void;
  remove(map: string): void;
  clear(): void;
}

const MOST = 8;

export function install(ws: Workspace): void {
  const { store, edition } = ws;

  const list = (): RecentProject[] => {
    const kept = store.get<unknown>("recent", []);
    return Array.isArray(kept) ? kept.filter((entry) => typeof entry?.map === "string") : [];
  };
  const without = (map: string) => list().filter((entry) => entry.map !== map);

  ws.recent = {
    list,
    add(map) {
      const title = ws.deedmap.doc?.title || folderName(map) || map;
      const place = edition.MERRO_DESK ? "merro" : "device";
      store.set("recent", [{ map, title, at: Date.now(), place }, ...without(map)].slice(0, MOST));
    },
    remove: (map) => void store.set("recent", without(map)),
    clear: () => void store.set("recent", []),
  };
}

/** The name of the folder that holds a file. */
export const folderName = (path: string): string => folderOf(path).split("/").at(-1) ?? "";
