import type { MenuItem } from "../../frame/types";
import type { Workspace } from "../types";
import { type ListedProject, timeOf, titleAmong } from "./listing";
import { placeOf } from "./open-project";
import type { RecentProject } from "./recent";

/** The most projects that the Project menu lists. */
const PROJECTS_SHOWN = 12;
const FRESH_MS = 4000;
const LINE: MenuItem = { separator: true };

type Needs = Pick<Workspace, "edition" | "commands" | "map" | "menus" | "recent"> & {
  list(): Promise<ListedProject[]>;
  openMap(map: string): Promise<void>;
  openRecent(project: RecentProject): Promise<void>;
};

/** The entries of the Project menu and of File › Open recent, made afresh each time these open. */
export function createProjectMenu({ edition, commands, map: open, menus, recent, list, openMap, openRecent }: Needs) {
  let listed: ListedProject[] | null = null;
  let listedAt = 0;
  let listing = false;

  async function refresh(): Promise<void> {
    if (listing || Date.now() - listedAt < FRESH_MS) return;
    listing = true;
    try {
      listed = (await list()).sort((one, other) => timeOf(other) - timeOf(one));
    } catch {
      listed ??= []; // the last good list stays
    }
    listing = false;
    listedAt = Date.now();
    if (menus.openMenu === "projects") menus.setItems("projects", items);
  }

  function items(): MenuItem[] {
    void refresh();
    const all = listed ?? [];
    const heading = listed === null ? "Loading the projects…" : all.length ? "Open a project" : "No projects yet";
    const rows = all.slice(0, PROJECTS_SHOWN).map((project): MenuItem => {
      const isOpen = () => project.map === open.path;
      const run = () => (isOpen() ? undefined : openMap(project.map));
      return { label: titleAmong(project, all), hint: project.title, checked: isOpen, run };
    });
    return [
      { heading },
      ...rows,
      LINE,
      { command: "project.all" },
      ...(edition.DESKTOP ? [{ command: "file.sendToMerro" }] : []),
      LINE,
      { command: "project.history" },
      ...(commands.isEnabled("project.hub") ? [LINE, { command: "project.hub" }] : []),
    ];
  }

  function recentItems(): MenuItem[] {
    const entries = recent.list();
    if (!entries.length) return [];
    const rows = entries.map((entry): MenuItem => {
      const checked = () => entry.map === open.path && (entry.place ?? placeOf(edition)) === placeOf(edition);
      return { label: titleAmong(entry, entries), hint: entry.map, checked, run: () => openRecent(entry) };
    });
    return [...rows, LINE, { label: "Clear this list", run: recent.clear }];
  }

  /** A project was made or deleted here: the next opening asks again. */
  const changed = () => {
    listedAt = 0;
  };

  return { items, recentItems, changed };
}
