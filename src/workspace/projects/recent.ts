import { folderOf } from "../../base";
import type { SettingsRow } from "../../frame/types";
import type { Workspace } from "../types";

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

type Needs = Pick<Workspace, "settings" | "edition" | "map">;

export function createRecent({ settings, edition, map: open }: Needs): RecentProjects {
  const list = (): RecentProject[] => {
    const kept = settings.get<unknown>("recent", []);
    return Array.isArray(kept) ? kept.filter((entry) => typeof entry?.map === "string") : [];
  };
  const without = (map: string) => list().filter((entry) => entry.map !== map);

  const recent: RecentProjects = {
    list,
    add(map) {
      const title = open.doc?.title || folderName(map) || map;
      const place = edition.MERRO_DESK ? "merro" : "device";
      settings.set("recent", [{ map, title, at: Date.now(), place }, ...without(map)].slice(0, MOST));
    },
    remove: (map) => void settings.set("recent", without(map)),
    clear: () => void settings.set("recent", []),
  };
  settings.rows("privacy", "On this device", () => [rowOf(recent)]);
  return recent;
}

const rowOf = (recent: RecentProjects): SettingsRow => ({
  id: "recent",
  title: "Recent projects",
  scope: "device",
  desc() {
    const { length } = recent.list();
    if (!length) return "The list under File › Open recent is empty.";
    return `The list under File › Open recent: ${length} project${length === 1 ? "" : "s"}.`;
  },
  buttons: [
    {
      label: "Clear List",
      enabled: () => recent.list().length > 0,
      run({ status }) {
        recent.clear();
        status("Cleared.");
      },
    },
  ],
});

/** The name of the folder that holds a file. */
export const folderName = (path: string): string => folderOf(path).split("/").at(-1) ?? "";
