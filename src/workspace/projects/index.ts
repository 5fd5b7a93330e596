import { h, messageOf } from "../../base";
import { Dialogs } from "../../frame";
import type { MenuItem } from "../../frame/types";
import { $ } from "../page/basics";
import type { Later, Workspace } from "../types";
import { folderName } from "./recent";

export interface Projects {
  openMap(map: string): Promise<void>;
  /** Asks for a name and makes it. */
  make(): Promise<void>;
  /** Offers every project, and to open a file. */
  choose(): void;
  /** The entries of the Project menu and of File › Open recent. */
  items(): MenuItem[];
  recentItems(): MenuItem[];
  /** "in this browser", "on this Corvane server": where the projects are. */
  where(): string;
  /** Warns that this browser keeps no files. */
  warnMemoryOnly(): void;
}

export interface ListedProject {
  name?: string;
  map: string;
  title: string;
  layers: number;
  instruments: number;
  modified: string | number;
}

const SHOWN = 12;
const FRESH_MS = 4000;

type Needs = Pick<Workspace, "edition" | "storage" | "settings" | "commands" | "toast" | "map" | "menus" | "recent">;

export function createProjects(ws: Needs, later: Later<"files" | "mode">): Projects {
  const { edition, storage, settings, commands, toast, map: open, menus, recent } = ws;
  let listed: ListedProject[] | null = null;
  let listedAt = 0;
  let listing = false;

  const where = () => {
    if (edition.MERRO_DESK) return "with Merro";
    if (storage.server) return "on this Corvane server";
    return edition.DESKTOP ? "on this computer" : "in this browser";
  };

  const list = async (): Promise<ListedProject[]> => (await storage.apiJSON("projects")).projects ?? [];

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
    const heading = listed === null ? "Loading the projects…" : listed.length ? "Open a project" : "No projects yet";
    const rows = (listed ?? []).slice(0, SHOWN).map((project): MenuItem => {
      const isOpen = () => project.map === open.path;
      const run = () => (isOpen() ? undefined : openMap(project.map));
      return { label: titleAmong(project, listed!), hint: project.title, checked: isOpen, run };
    });
    return [{ heading }, ...rows, { separator: true }, { command: "project.all" }];
  }

  function recentItems(): MenuItem[] {
    const entries = recent.list();
    if (!entries.length) return [];
    const rows = entries.map((entry): MenuItem => {
      const checked = () => entry.map === open.path;
      return { label: titleAmong(entry, entries), hint: entry.map, checked, run: () => openMap(entry.map) };
    });
    return [...rows, { separator: true }, { label: "Clear this list", run: recent.clear }];
  }

  async function openMap(map: string): Promise<void> {
    if ((await open.open(map)) || !(await isGone(map))) return;
    recent.remove(map);
    toast(`That project isn't ${where()} any more (replaced, or its folder moved).`, true);
  }

  /** A map may also stay closed because its server was busy, or because the user opened another one meanwhile. */
  const isGone = (map: string): Promise<boolean> =>
    storage.apiJSON(`deedmap?meta=1&path=${encodeURIComponent(map)}`).then(
      () => false,
      (error) => error.status === 404,
    );

  async function make(): Promise<void> {
    if (storage.readOnly) {
      toast(storage.readOnly, true);
      return;
    }
    const title = await Dialogs.prompt({
      title: "New project",
      label: "Project name",
      ok: "Create",
      placeholder: "Name your project",
      hint: "A project holds one DeedMap and its chain of title, with the documents you attach. Download it any time as one .corvane file.",
    });
    if (!title) return;
    try {
      const { map } = await storage.apiJSON("projects", { method: "POST", json: { title } });
      await open.open(map);
      const { mode } = later();
      if (!mode.edit) {
        settings.set("editMode", true); // a new project is for filling in
        mode.set(true, true);
      }
      listedAt = 0;
      toast(`Created "${title}".`);
    } catch (error) {
      toast(`Couldn't create the project: ${messageOf(error)}`, true);
    }
  }

  function choose(): void {
    const openFile = (file: File | undefined) => {
      if (!file) return;
      dialog.close();
      void later().files.importFile(file);
    };
    const rows = h("div", { class: "picks", role: "group", "aria-label": "Projects" }, "Loading…");
    const heading = h("h3", { class: "ui-h", text: `Projects ${where()}` });
    const dialog = Dialogs.open({
      title: "Open project",
      wide: true,
      body: h("div", { class: "picker" }, fileDrop(openFile), heading, rows),
      actions: [{ label: "Cancel" }],
    });
    const pick = ({ map }: ListedProject) => {
      dialog.close();
      void openMap(map);
    };
    list().then(
      (projects) => {
        const advice = edition.VIEWER ? "Open" : "Make one with File › New project, or open";
        rows.replaceChildren(...projects.map((project) => rowOf(project, projects, pick)));
        if (!projects.length) rows.textContent = `No projects yet. ${advice} a .corvane file.`;
        rows.querySelector<HTMLElement>("button")?.focus();
      },
      (error) => {
        rows.textContent = `Couldn't list the projects: ${messageOf(error)}`;
      },
    );
  }

  function rowOf(project: ListedProject, all: readonly ListedProject[], choose: (project: ListedProject) => void) {
    const isOpen = project.map === open.path;
    const parts = [
      countOf(project.instruments, "instrument"),
      countOf(project.layers, "layer"),
      `changed ${new Date(project.modified).toLocaleDateString()}`,
    ];
    if (isOpen) parts.push("open now");
    return h(
      "button",
      { type: "button", class: "pick", "aria-current": isOpen ? "true" : null, onclick: () => choose(project) },
      h("b", { text: titleAmong(project, all) }),
      h("span", { text: parts.join(" · ") }),
    );
  }

  function warnMemoryOnly(): void {
    const chip = h("button", {
      type: "button",
      class: "bar-chip warn",
      text: "Not kept in this browser · download your work",
      title:
        "This browser isn't keeping files (a private window, or site data blocked). Download the project before you close Corvane.",
      onclick: () =>
        Dialogs.open({
          title: "Your work isn't being kept",
          body: h(
            "div",
            { class: "ask" },
            h("p", {
              text: "This browser isn't keeping files: it's a private window, or it blocks this site's data. Corvane works, but your projects live only in this window and are lost when it closes.",
            }),
            h("p", {
              class: "hint",
              text: "Download the project (File › Download) before you close Corvane, and open it again from the .corvane file next time. Or open Corvane in a normal window.",
            }),
          ),
          actions: [
            { label: "Close" },
            { label: "Download project", primary: true, run: () => later().files.download() },
          ],
        }),
    });
    $(".appbar").append(chip);
    addEventListener("beforeunload", (event) => {
      if (storage.memoryWrites > 0) event.preventDefault();
    });
  }

  commands
    .register({
      id: "file.new",
      label: "New project…",
      enabled: () => !storage.readOnly,
      run: () => make(),
      hint: "A new project: a DeedMap and its chain of title",
    })
    .register({
      id: "file.open",
      label: "Open project…",
      shortcut: "Mod+O",
      run: choose,
      hint: "A project here, or a .corvane file",
    })
    .register({ id: "project.all", label: "All Projects…", run: choose, hint: "Every project, to open one" });

  return { openMap, make, choose, items, recentItems, where, warnMemoryOnly };
}

/** Where a project file is dropped or chosen. */
function fileDrop(open: (file: File | undefined) => void): HTMLElement {
  const picker = h("input", { type: "file", accept: ".corvane,.zip,application/zip", hidden: true });
  picker.addEventListener("change", () => open(picker.files?.[0]));
  const choose = Dialogs.ui.button("Choose a .corvane file…", () => picker.click());
  choose.dataset.firstFocus = "";
  const zone = h(
    "div",
    { class: "file-drop" },
    h("h3", { text: "Open a .corvane file" }),
    h("p", { text: "Drop it here, or" }),
    choose,
    picker,
  );
  const light = (on: boolean) => zone.classList.toggle("over", on);
  zone.addEventListener("dragover", (event) => {
    event.preventDefault();
    light(true);
  });
  zone.addEventListener("dragleave", () => light(false));
  zone.addEventListener("drop", (event) => {
    event.preventDefault();
    event.stopPropagation();
    light(false);
    open(event.dataTransfer?.files[0]);
  });
  return zone;
}

const countOf = (count: number, word: string): string => `${count} ${word}${count === 1 ? "" : "s"}`;

const timeOf = ({ modified }: ListedProject): number => new Date(modified).getTime() || 0;

/** Two jobs of one title are told apart by their folders. */
function titleAmong<T extends { title: string; map: string }>(one: T, all: readonly T[]): string {
  const isAlone = all.filter(({ title }) => title === one.title).length < 2;
  return isAlone ? one.title : `${one.title} (${folderName(one.map)})`;
}
