import { counted, folderOf } from "../../base";
import type { SettingsRow } from "../../frame/types";
import type { Storage } from "../ground";
import type { Edition } from "../page/edition";
import type { Workspace } from "../types";
import type { MapWindow } from "../windows/map";
import { type Place, placeOf as placeOfEdition } from "./open-project";

/** One entry of File › Open recent. */
export interface RecentProject {
  map: string;
  title: string;
  /** When it was opened, in milliseconds since 1970. */
  at: number;
  /** On this device, or with the agent. Absent in entries from before there were places. */
  place?: Place;
}

export interface RecentProjects {
  list(): RecentProject[];
  add(map: string): void;
  /** Takes out the project of this place. */
  remove(map: string): void;
  clear(): void;
  /** Where an entry's project is: on this device, or with the agent. */
  placeOf(entry: RecentProject): Promise<Place>;
}

const MOST = 8;

interface Needs extends Pick<Workspace, "settings"> {
  edition: Pick<Edition, "MERRO_DESK" | "DESK_CONNECT">;
  storage: Pick<Storage, "apiJSON" | "computer">;
  map: Pick<MapWindow, "doc">;
}

export function createRecent({ settings, edition, storage, map: open }: Needs): RecentProjects {
  const here = placeOfEdition(edition);
  const list = (): RecentProject[] => {
    const kept = settings.get<unknown>("recent", []);
    return Array.isArray(kept) ? kept.filter((entry) => typeof entry?.map === "string") : [];
  };
  // In the desktop app the other place may have a project at the very same path.
  const without = (map: string) => list().filter((entry) => entry.map !== map || (entry.place ?? here) !== here);

  async function placeOf({ map, place }: RecentProject): Promise<Place> {
    if (place === "device" || place === "merro") return place;
    if (!edition.DESK_CONNECT) return here; // there is only one place
    const device = edition.MERRO_DESK ? storage.computer : storage;
    const answer = await device.apiJSON<{ projects: { map: string }[] }>("projects").catch(() => null);
    if (!answer) return here;
    const found: Place = answer.projects.some((project) => project.map === map) ? "device" : "merro";
    const told = list().map((entry) => (entry.map === map && !entry.place ? { ...entry, place: found } : entry));
    settings.set("recent", told);
    return found;
  }

  const recent: RecentProjects = {
    list,
    add(map) {
      const title = open.doc?.title || folderName(map) || map;
      settings.set("recent", [{ map, title, at: Date.now(), place: here }, ...without(map)].slice(0, MOST));
    },
    remove: (map) => void settings.set("recent", without(map)),
    clear: () => void settings.set("recent", []),
    placeOf,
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
    return `The list under File › Open recent: ${counted(length, "project")}.`;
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
