import { bytesText, type Child, counted, h, messageOf } from "../../../base";
import { Dialogs, isSure } from "../../../frame";
import type { DialogHandle } from "../../../frame/types";
import type { Workspace } from "../../types";
import { button, type ListedProject, titleAmong } from "../listing";
import { FOREVER_OLD, type ForeverAnswer, foreverBody, foreverDone, foreverTakes } from "./forever";
import { forgetProjects } from "./forget";
import { type StorageAnswer, storageSection } from "./storage";

/** With what only a server tells. */
interface ServerProject extends ListedProject {
  /** Tells its folder from a later one of the same name. */
  fid?: string;
  size: number;
  /** The agent is working in it. */
  busy?: boolean;
}

const SHORT = { dateStyle: "short", timeStyle: "short" } as const;

interface DeletedProject {
  name: string;
  title: string;
  size: number;
  deleted: number | string;
}

type Needs = Pick<Workspace, "edition" | "storage" | "settings" | "toast" | "map" | "recent" | "console"> & {
  list(): Promise<ListedProject[]>;
  openMap(map: string): Promise<void>;
  files: Pick<Workspace["files"], "download" | "show">;
  dropCopy(forGood: boolean): Promise<void>;
  /** The list of projects isn't what it was. */
  onChange(): void;
};

/** The firm's projects on its server, those deleted, and the room they take. */
export function projectsDialog(ws: Needs): DialogHandle {
  const { storage, toast, map: open, recent, openMap, files } = ws;
  const space = h("div");
  const projects = h("div", { class: "project-list" });
  const bin = h("div", { class: "project-list" });
  const dialog = Dialogs.open({
    title: "Projects",
    wide: true,
    body: h(
      "div",
      { class: "picker" },
      space,
      h("div", {}, h("h3", { class: "ui-h", text: "Projects on this server" }), projects),
      bin,
    ),
    actions: [{ label: "Close" }],
  });
  let loads = 0; // a later load overtakes this one

  function load(): void {
    const mine = ++loads;
    const fill = async (box: HTMLElement, what: string, content: () => Promise<(Node | string)[]>) => {
      const inside = await content().catch((error) => [`Couldn't ${what}: ${messageOf(error)}`]);
      if (mine === loads) box.replaceChildren(...inside);
    };
    void fill(space, "read the storage", async () => [storageSection(await storage.apiJSON<StorageAnswer>("storage"))]);
    if (!projects.hasChildNodes()) projects.textContent = "Loading…";
    void fill(projects, "list the projects", async () => projectRows((await ws.list()) as ServerProject[]));
    void fill(bin, "list the deleted projects", async () => {
      const { deleted = [], forever } = await storage.apiJSON("projects/deleted");
      return deletedRows(deleted, forever === "everything");
    });
  }

  function projectRows(all: readonly ServerProject[]): (Node | string)[] {
    if (!all.length) return ["No projects yet. Make one with File › New project, or open a .corvane file."];
    const rows = all.map((project) => projectRow({ ...project, title: titleAmong(project, all) }));
    return [h("ul", { class: "ui-list" }, ...rows)];
  }

  function projectRow(project: ServerProject): HTMLElement {
    const { dir, map, title, size, instruments, modified, busy } = project;
    const isOpen = map === open.path;
    const words = [
      bytesText(size),
      counted(instruments, "instrument"),
      `changed ${new Date(modified).toLocaleDateString()}`,
      isOpen && "open now",
      busy && "Merro is working in it",
    ];
    const openIt = () => {
      dialog.close();
      void openMap(map);
    };
    const holdsOpen = !!open.path?.startsWith(`${dir}/`); // a project may have other maps than the one listed
    const why =
      (holdsOpen && "Open another project first.") ||
      (busy && "Merro is working in it. Stop the job first.") ||
      storage.readOnly;
    return rowOf(title, words, isOpen, [
      !isOpen && button("Open", title, openIt),
      button("Files", title, () => files.show(map, title, dialog.close)),
      button("Download", title, () => files.download(map)),
      button("Delete", title, () => remove(project), why),
    ]);
  }

  function deletedRows(deleted: readonly DeletedProject[], takesAll: boolean): Node[] {
    if (!deleted.length) return [];
    const takes = (many: boolean) => (takesAll ? `It removes ${foreverTakes(many)}` : FOREVER_OLD);
    const empty = Dialogs.ui.button("Empty Deleted Projects", () => emptyBin(deleted, takes(deleted.length !== 1)));
    empty.disabled = !!storage.readOnly;
    // Its name is when it was deleted, and the folder that it had.
    const all = deleted.map((project) => ({ ...project, map: `${project.name.replace(/^\d+-/, "")}/` }));
    const rows = all.map((one) => {
      const project = { ...one, title: titleAmong(one, all) };
      const { title, size, deleted: when } = project;
      return rowOf(title, [bytesText(size), `deleted ${new Date(when).toLocaleString([], SHORT)}`], false, [
        button("Restore", title, () => restore(project), storage.readOnly),
        button("Delete Forever", title, () => removeForever(project, takes(false)), storage.readOnly),
      ]);
    });
    const heading = h("div", { class: "list-head" }, h("h3", { class: "ui-h", text: "Deleted projects" }), empty);
    return [heading, h("ul", { class: "ui-list" }, ...rows)];
  }

  /** Does it, says how it went, and reads everything again. */
  async function change(failure: string, work: () => Promise<unknown>): Promise<void> {
    try {
      await work();
    } catch (error) {
      toast(`${failure}: ${messageOf(error)}`, true);
    }
    ws.onChange();
    load();
  }

  async function remove({ title, dir, fid, map }: ServerProject): Promise<void> {
    const words =
      "It moves to Deleted Projects, where you can restore it. It still takes space there until you delete it forever.";
    if (!(await isSure(`Delete "${title}"?`, words, "Delete"))) return;
    const folder = new URLSearchParams({ dir, ...(fid && { fid }) });
    await change("Couldn't delete it", async () => {
      await storage.apiJSON(`files?${folder}`, { method: "DELETE" });
      recent.remove(map);
      toast(`Deleted "${title}". It's in Deleted Projects.`);
    });
  }

  const restore = ({ name, title }: DeletedProject) =>
    change("Couldn't restore it", async () => {
      await storage.apiJSON("projects/restore", { method: "POST", json: { name } });
      toast(`Restored "${title}".`);
    });

  async function removeForever({ name, title, size }: DeletedProject, takes: string): Promise<void> {
    const lead = `It's deleted for good (${bytesText(size)}). This can't be undone. ${takes}`;
    if (!(await isSure(`Delete "${title}" forever?`, foreverBody(lead), "Delete Forever"))) return;
    await change("Couldn't delete it", () => deleteForever(`name=${encodeURIComponent(name)}`));
  }

  async function emptyBin(deleted: readonly DeletedProject[], takes: string): Promise<void> {
    const size = bytesText(deleted.reduce((sum, project) => sum + project.size, 0));
    const lead = `The ${counted(deleted.length, "deleted project")} (${size}) are deleted for good. This can't be undone. ${takes}`;
    if (!(await isSure("Delete them forever?", foreverBody(lead), "Delete Forever"))) return;
    await change("Couldn't empty them", () => deleteForever("all=1"));
  }

  async function deleteForever(which: string): Promise<void> {
    const answer = await storage.apiJSON<ForeverAnswer>(`projects/deleted?${which}`, { method: "DELETE" });
    await forgetProjects(ws, answer);
    Dialogs.open({
      title: "Deleted forever",
      body: foreverBody(foreverDone(answer), answer.remains),
      actions: [{ label: "Close", primary: true }],
    });
  }

  load();
  return dialog;
}

function rowOf(title: string, words: readonly (string | false | undefined)[], isOpen: boolean, buttons: Child[]) {
  return h(
    "li",
    { "aria-current": isOpen ? "true" : null },
    h(
      "div",
      { class: "ui-text" },
      h("div", { class: "ui-title", text: title }),
      h("div", { class: "ui-desc", text: words.filter(Boolean).join(" · ") }),
    ),
    h("div", { class: "row-buttons" }, ...buttons),
  );
}
