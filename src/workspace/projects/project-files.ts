import { h, keep, messageOf } from "../../base";
import { CorvaneRealms, Dialogs } from "../../frame";
import { CorvaneProject } from "../../store";
import type { Manifest, ProjectFileInfo, ProjectStorage, UnpackResult } from "../../store/types";
import type { Workspace } from "../types";
import type { ListedProject } from ".";
import { projectStoreOf } from "./project-store";
import { saveFile } from "./save-file";

/** A whole job as one file, from here and to here. */
export interface ProjectFiles {
  readonly store: ProjectStorage;
  /** Never rejects: how it went is told in a toast or a question. */
  importFile(file: File): Promise<void>;
  /** One that came with the page's address or from the system. They open one after another. */
  openSystemFile(file: SystemFile): void;
  download(): Promise<void>;
}

/** A file's bytes, or why they couldn't be read. */
export interface SystemFile {
  name: string;
  bytes?: Uint8Array<ArrayBuffer>;
  error?: string;
}

interface SavedView {
  timeline?: unknown;
  selected?: unknown;
  map?: { e?: unknown; n?: unknown; k?: unknown };
}

const LOOK_AGAIN_MS = 100;
const MOST_LOOKS = 100;
const PROJECT_FILE = /\.corvane(\.zip)?$/i;

type Needs = Pick<
  Workspace,
  "build" | "storage" | "settings" | "commands" | "toast" | "map" | "timeline" | "chainView" | "chain" | "projects"
>;

export function createProjectFiles(ws: Needs): ProjectFiles {
  const { build, storage, settings, commands, toast, map, timeline, chainView, chain: open, projects } = ws;
  const store = projectStoreOf(storage);
  let systemFiles = Promise.resolve();

  async function importFile(file: File): Promise<void> {
    let bytes: Uint8Array;
    let info: ProjectFileInfo;
    try {
      bytes = new Uint8Array(await file.arrayBuffer());
      info = await CorvaneProject.inspectAsync(bytes);
    } catch (error) {
      toast(`Couldn't open ${file.name}: ${messageOf(error)}`, true);
      return;
    }
    const { title } = info;
    let here: ListedProject[];
    try {
      here = (await storage.apiJSON("projects")).projects;
    } catch (error) {
      const why = `Couldn't check the projects ${projects.where()} (${messageOf(error)})`;
      toast(`${why}, so "${title}" wasn't opened and nothing was changed. Try again in a moment.`, true);
      return;
    }
    const place = await chooseFolder(info, here, projects.where());
    if (!place) return;
    toast(`Opening "${title}"…`);
    try {
      const result = await CorvaneProject.unpack(store, bytes, place);
      await show(result);
      const notes = notesOn(result);
      const words = `Opened "${result.title}"${notes.length ? `: ${notes.join("; ")}` : ""}.`;
      toast(words, result.damaged.length > 0);
    } catch (error) {
      toast(`Couldn't open "${title}": ${messageOf(error)}`, true);
    }
  }

  /** Opens the project where its last user left it. */
  async function show({ map: file, chain, view }: UnpackResult): Promise<void> {
    const left = (typeof view === "object" && view !== null ? view : {}) as SavedView;
    if (chain && Number.isFinite(left.timeline)) settings.set(`timeline:${chain}`, left.timeline);
    if (chain && typeof left.selected === "string") settings.set(`selected:${chain}`, left.selected);
    // What the file replaced must read as a chain newly opened.
    const replaced = chain !== null && chain === open.path;
    if (replaced) open.close();
    const { e, n, k } = left.map ?? {};
    const at = Number.isFinite(k) ? { e: Number(e) || 0, n: Number(n) || 0, k: k as number } : undefined;
    if (at) keep(`corvane.dm.view:${file}`, at); // where the map window looks, the next time too;
    const opened = await map.open(file, { view: at });
    if (!opened && replaced && !open.path) await open.read(chain); // the map that is open still names it
  }

  function openSystemFile({ name, bytes, error }: SystemFile): void {
    if (!bytes) {
      toast(`Couldn't open ${name}: ${error}.`, true);
      return;
    }
    systemFiles = systemFiles.then(async () => {
      // The last project may still be opening, and this one is to be left open.
      for (let looks = 0; map.loading && looks < MOST_LOOKS; looks++)
        await new Promise((look) => setTimeout(look, LOOK_AGAIN_MS));
      await importFile(new File([bytes], name));
    });
  }

  async function download(): Promise<void> {
    if (!map.path) {
      toast("Open a project first (File › Open project).", true);
      return;
    }
    try {
      await map.flushSave();
      const view = {
        timeline: timeline.value,
        selected: chainView.selected ?? undefined,
        map: map.getState()?.view,
      };
      const app = { name: "Corvane", version: build.version ?? storage.server?.version };
      const { name, bytes, manifest } = await CorvaneProject.pack(store, map.path, { view, app });
      const size = Math.max(1, Math.round(bytes.length / 1024));
      const remarks = remarksOn(manifest);
      const what = `Downloaded ${saveFile(name, bytes)} (${size} KB, ${manifest.files.length} files)`;
      toast([`${what}.`, ...remarks].join(" "), remarks.length > 0);
    } catch (error) {
      toast(`Couldn't download the project: ${messageOf(error)}`, true);
    }
  }

  CorvaneRealms.on("dragover", (event) => {
    if (event.dataTransfer?.types.includes("Files")) event.preventDefault();
  });
  // Dropped where no window takes it, a file would open in place of the page.
  CorvaneRealms.on("drop", (event) => event.preventDefault());
  CorvaneRealms.on(
    "drop",
    (event) => {
      const file = [...(event.dataTransfer?.files ?? [])].find(({ name }) => PROJECT_FILE.test(name));
      const target = event.target as Element;
      if (!file || target.closest(".file-drop")) return;
      event.preventDefault();
      event.stopPropagation();
      // A project switched under a form would leave the form acting on another one.
      if (target.closest(".dlg-back")) toast("Close this dialog first, then drop the .corvane file to open it.", true);
      else void importFile(file);
    },
    true,
  );

  commands.register({
    id: "file.download",
    label: "Download",
    shortcut: "Mod+Shift+S",
    enabled: () => !!map.path,
    run: () => download(),
    hint: "The whole project as one .corvane file, with every document it uses",
  });
  return { store, importFile, openSystemFile, download };
}

type Folder = { name: string; replace: boolean } | null;

/** Where the file's project goes; null when the user thinks better of it. */
async function chooseFolder(info: ProjectFileInfo, here: readonly ListedProject[], where: string): Promise<Folder> {
  const name = CorvaneProject.safeJob(info.job);
  const old = here.find((project) => project.name === name);
  const free = { name: freeName(name, here), replace: false };
  if (!old || info.manifest?.exported) return free;
  const choice = await Dialogs.choose({
    title: "This project is already here",
    body: h(
      "div",
      { class: "ask" },
      h("p", {
        text: `A project called "${old.title}" is already ${where} (last changed ${when(old.modified)}). The file's copy was saved ${when(info.created)}.`,
      }),
      h("p", {
        class: "hint",
        text: "Replace puts the file's copy in its place. Keep both opens the file as a separate project.",
      }),
    ),
    choices: [
      { label: "Cancel", value: null },
      { label: "Keep both", value: free },
      { label: "Replace the copy here", value: { name, replace: true }, primary: true },
    ],
  });
  return choice as Folder;
}

/** The name itself, else its first free "-2", "-3"… */
function freeName(name: string, here: readonly { name?: string }[]): string {
  const taken = new Set(here.map((project) => project.name));
  if (!taken.has(name)) return name;
  const base = name.slice(0, 76);
  for (let n = 2; ; n++) if (!taken.has(`${base}-${n}`)) return `${base}-${n}`;
}

const when = (time: unknown): string => (time ? new Date(time as string | number).toLocaleString() : "unknown");

function notesOn({ exported, damaged, missing, newer }: UnpackResult): string[] {
  const lost = damaged.length;
  const absent = missing.length;
  return [
    exported && "a finished project, opened as a new project",
    lost > 0 && (lost === 1 ? "1 file in it was damaged or skipped" : `${lost} files in it were damaged or skipped`),
    absent > 0 &&
      (absent === 1
        ? "1 file was already missing when it was saved"
        : `${absent} files were already missing when it was saved`),
    newer && "it was made by a newer version of Corvane, so it opens read only",
  ].filter((note) => note !== false);
}

function remarksOn({ missing }: Manifest): string[] {
  const outside = new Set(missing.filter(({ reason }) => reason === CorvaneProject.OUTSIDE).map(({ path }) => path))
    .size;
  const lost = missing.filter(({ reason }) => reason !== CorvaneProject.OUTSIDE).length;
  return [
    lost === 1 && "1 file the project refers to wasn't found; project.json lists it.",
    lost > 1 && `${lost} files the project refers to weren't found; project.json lists them.`,
    outside === 1 && "1 file the chain of title names is outside this project, so it was left out.",
    outside > 1 && `${outside} files the chain of title names are outside this project, so they were left out.`,
  ].filter((remark) => remark !== false);
}
