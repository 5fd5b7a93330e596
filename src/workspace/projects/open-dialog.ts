import { counted, h, messageOf, pause } from "../../base";
import { Dialogs } from "../../frame";
import type { Workspace } from "../types";
import { type ListedProject, titleAmong } from "./listing";
import { PROJECT_ZONE } from "./package/drop";

type Needs = Pick<Workspace, "edition" | "map"> & {
  list(): Promise<ListedProject[]>;
  openMap(map: string): Promise<void>;
  where(): string;
};

/** A file can be opened all the same where the list takes longer. */
const LONGEST_MS = 3000;

/**
 * File › Open project…: a project here, or a project file. It opens with its list: one that came later would move another
 * project under a press that was meant for a button.
 */
export function chooseProject(ws: Needs, importFile: (file: File, ...others: File[]) => unknown): Promise<unknown> {
  const listed = ws.list();
  const soon = Promise.race([listed.catch(() => {}), pause(LONGEST_MS)]);
  return Dialogs.openWhenHere(soon, () => openDialog(ws, listed, importFile));
}

function openDialog(
  { edition, map: open, openMap, where }: Needs,
  listed: Promise<ListedProject[]>,
  importFile: (file: File, ...others: File[]) => unknown,
): void {
  const rows = h("div", { class: "picks", role: "group", "aria-label": "Projects" }, "Loading…");
  const openFile = ([file, ...others]: Iterable<File>) => {
    if (!file) return;
    dialog.close();
    importFile(file, ...others);
  };
  const box = fileBox(openFile);
  const dialog = Dialogs.open({
    title: "Open project",
    wide: true,
    body: h("div", { class: "picker" }, box, h("h3", { class: "ui-h", text: `Projects ${where()}` }), rows),
    actions: [{ label: "Cancel" }],
  });
  takeDrops(dialog.el.parentElement!, box, openFile);
  const pick = (map: string) => {
    dialog.close();
    void openMap(map);
  };
  listed.then(
    (projects) => {
      const advice = edition.VIEWER ? "Open" : "Make one with File › New project, or open";
      rows.replaceChildren(...projects.map((project) => rowOf(project, projects, project.map === open.path, pick)));
      if (!projects.length) rows.textContent = `No projects yet. ${advice} a .corvane file.`;
      rows.querySelector<HTMLElement>("button")?.focus();
    },
    (error) => {
      rows.textContent = `Couldn't list the projects: ${messageOf(error)}`;
    },
  );
}

function rowOf(project: ListedProject, all: readonly ListedProject[], isOpen: boolean, pick: (map: string) => void) {
  const parts = [
    counted(project.instruments, "instrument"),
    counted(project.layers, "layer"),
    `changed ${new Date(project.modified).toLocaleDateString()}`,
    ...(isOpen ? ["open now"] : []),
  ];
  return h(
    "button",
    { type: "button", class: "pick", "aria-current": isOpen ? "true" : null, onclick: () => pick(project.map) },
    h("b", { text: titleAmong(project, all) }),
    h("span", { text: parts.join(" · ") }),
  );
}

/** Where a project file is chosen, or dropped. */
function fileBox(open: (files: Iterable<File>) => void): HTMLElement {
  const picker = h("input", { type: "file", accept: ".corvane,.zip,application/zip", hidden: true });
  picker.addEventListener("change", () => open(picker.files ?? []));
  return h(
    "div",
    { class: `file-drop ${PROJECT_ZONE}` },
    h("h3", { text: "Open a .corvane file" }),
    h("p", { text: "Drop it here, or" }),
    Dialogs.ui.button("Choose a .corvane file…", () => picker.click()),
    picker,
  );
}

/** A file that misses the box is meant for it all the same: the dialog would stand on, over the project that opened. */
function takeDrops(backdrop: HTMLElement, box: HTMLElement, open: (files: Iterable<File>) => void): void {
  const light = (on: boolean) => box.classList.toggle("over", on);
  backdrop.classList.add(PROJECT_ZONE);
  backdrop.addEventListener("dragover", (event) => {
    event.preventDefault();
    light(true);
  });
  backdrop.addEventListener("dragleave", () => light(false));
  backdrop.addEventListener("drop", (event) => {
    event.preventDefault();
    event.stopPropagation();
    light(false);
    open(event.dataTransfer?.files ?? []);
  });
}
