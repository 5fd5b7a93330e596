import { h, isRecord } from "../../base";
import { Dialogs } from "../../frame";
import type { LayoutSnapshot, MenuItem, Tree } from "../../frame/types";
import type { Workspace } from "../types";
import type { Pane } from "./row";

export interface Layouts {
  /** The entries of Window › Layouts. */
  items(): MenuItem[];
  save(): Promise<void>;
  manage(): void;
  /** Puts the layout in place that the user chose to start with, if any. */
  applyStart(): void;
  /** By its exact name, and without a word; an unknown name does nothing. */
  apply(name: string): void;
  names(): { builtIn: string[]; mine: string[] };
}

interface BuiltIn {
  key: string;
  name: string;
  hint: string;
  tree: Tree;
  closed: readonly string[];
}

/** A layout that the user saved. */
export interface LayoutPreset {
  name: string;
  layout: Partial<LayoutSnapshot>;
  /** The day, YYYY-MM-DD. */
  saved?: string;
}

const column = (...kids: string[]): Tree => ({ dir: "col", kids, sizes: null });
const row = (kids: Tree[], sizes: number[] | null = null): Tree => ({ dir: "row", kids, sizes });
const square = (kids: Tree[]): Tree => ({ dir: "row", kids, sizes: null, square: true });

const BUILT_IN: readonly BuiltIn[] = [
  {
    key: "standard",
    name: "Standard",
    hint: "DeedMap tall on the left, the document and the Chain of Title stacked on the right",
    tree: square(["map", column("doc", "chain")]),
    closed: ["flow"],
  },
  {
    key: "two",
    name: "Two monitors",
    hint: "DeedMap fills this window, and the document, Title Flow and the Chain of Title share the other monitor (docked here when there's only one)",
    tree: square(["map", column("doc", "flow", "chain")]),
    closed: [],
  },
  {
    key: "mapdoc",
    name: "Map and document",
    hint: "DeedMap and the document side by side; the others closed",
    tree: row(["map", "doc"], [0.5, 0.5]),
    closed: ["chain", "flow"],
  },
  {
    key: "research",
    name: "Title research",
    hint: "The document on the left, Title Flow and the Chain of Title stacked on the right; DeedMap closed",
    tree: row(["doc", { dir: "col", kids: ["flow", "chain"], sizes: [0.6, 0.4] }], [0.5, 0.5]),
    closed: ["map"],
  },
];

const PRESETS = "layoutPresets";
const START = "layoutStartup";
const NAME_LENGTH = 60;

type Choice = { builtIn: string } | { name: string } | null;

const isSameName = (one: string, other: string): boolean => one.trim().toLowerCase() === other.trim().toLowerCase();

const isBuiltInName = (name: string): boolean => BUILT_IN.some((preset) => isSameName(preset.name, name));

type Needs = Pick<Workspace, "settings" | "commands" | "toast" | "panes" | "manager">;

export function createLayouts({ settings, commands, toast, panes, manager }: Needs): Layouts {
  const mine = (): LayoutPreset[] => {
    const kept = settings.get<unknown>(PRESETS, []);
    if (!Array.isArray(kept)) return [];
    return kept.filter((one) => typeof one?.name === "string" && one.name.trim() && isRecord(one.layout));
  };
  const startChoice = (): Choice => settings.get<Choice>(START, null);
  const starts = (preset: BuiltIn | LayoutPreset): boolean => {
    const choice = startChoice() as { builtIn?: string; name?: string } | null;
    return "key" in preset ? choice?.builtIn === preset.key : choice?.name === preset.name;
  };

  function put(preset: BuiltIn | LayoutPreset, quiet = false): void {
    const layout = "key" in preset ? builtInLayout(preset, panes) : preset.layout;
    manager.setLayout(layout);
    if (quiet) return;
    const docked = "key" in preset && preset.key === "two" ? ` ${ONE_WINDOW}` : "";
    toast(`Layout: ${preset.name}.${docked}`);
  }

  const itemOf = (preset: BuiltIn | LayoutPreset, hint: string): MenuItem => ({
    label: preset.name + (starts(preset) ? " (opens Corvane)" : ""),
    hint,
    run: () => put(preset),
  });

  function items(): MenuItem[] {
    const saved = mine();
    return [
      ...BUILT_IN.map((preset) => itemOf(preset, preset.hint)),
      ...(saved.length ? [{ separator: true }] : []),
      ...saved.map((preset) => itemOf(preset, `Your layout${preset.saved ? `, saved ${preset.saved}` : ""}`)),
      { separator: true },
      { command: "window.layout.save" },
      { command: "window.layout.manage" },
    ];
  }

  async function save(): Promise<void> {
    const name = await Dialogs.prompt({
      title: "Save this layout",
      label: "Name",
      ok: "Save",
      maxLength: NAME_LENGTH,
      hint: "Window › Layouts puts the windows back like this.",
    });
    if (!name) return;
    if (isBuiltInName(name)) {
      toast(`"${name}" is a built-in layout's name. Choose another name.`, true);
      return;
    }
    const saved = mine();
    const old = saved.find((preset) => isSameName(preset.name, name));
    if (old && !(await asksToReplace(old.name))) return;
    const day = new Date().toISOString().slice(0, 10);
    const preset: LayoutPreset = { name: old?.name ?? name, layout: manager.snapshot(), saved: day };
    const next = old ? saved.map((one) => (one === old ? preset : one)) : [...saved, preset];
    if (!settings.set(PRESETS, next)) {
      toast("Corvane couldn't keep the layout here (this browser's storage is off or full).", true);
      return;
    }
    toast(`Saved the layout "${preset.name}". Window › Layouts puts the windows back like this.`);
  }

  function manage(): void {
    const body = h("div", { class: "layouts" });
    const draw = () => body.replaceChildren(startGroup(), ownGroup());

    function startGroup(): HTMLElement {
      const left = "The windows as they were left (windows of their own closed)";
      const all: (BuiltIn | LayoutPreset)[] = [...BUILT_IN, ...mine()];
      return h(
        "fieldset",
        {},
        h("legend", { class: "ui-h", text: "Open Corvane with" }),
        radio(left, !all.some(starts), null),
        ...all.map((preset) => {
          const isBuiltIn = "key" in preset;
          const choice = isBuiltIn ? { builtIn: preset.key } : { name: preset.name };
          return radio(preset.name, starts(preset), choice, isBuiltIn ? preset.hint : undefined);
        }),
      );
    }

    const radio = (label: string, checked: boolean, choice: Choice, title?: string) =>
      h(
        "label",
        { class: "tick", title },
        h("input", { type: "radio", name: "layout-start", checked, onchange: () => settings.set(START, choice) }),
        label,
      );

    function ownGroup(): HTMLElement {
      const saved = mine();
      const none = "None yet. Arrange the windows, then Window › Layouts › Save this layout…";
      const rows = saved.map((preset) =>
        Dialogs.ui.row({
          title: preset.name,
          desc: preset.saved ? `saved ${preset.saved}` : undefined,
          control: h(
            "span",
            { class: "layout-buttons" },
            Dialogs.ui.button("Rename…", () => rename(preset)),
            Dialogs.ui.button("Delete", () => remove(preset)),
          ),
        }),
      );
      if (saved.length) return Dialogs.ui.group("My layouts", rows);
      return h("section", {}, h("h3", { class: "ui-h", text: "My layouts" }), h("p", { class: "hint", text: none }));
    }

    async function rename(preset: LayoutPreset): Promise<void> {
      const title = `Rename "${preset.name}"`;
      const value = preset.name;
      const name = await Dialogs.prompt({ title, label: "Name", value, ok: "Rename", maxLength: NAME_LENGTH });
      if (!name || name === preset.name) return;
      const others = mine().filter((other) => other.name !== preset.name);
      if (isBuiltInName(name) || others.some((other) => isSameName(other.name, name))) {
        toast(`There's already a layout called "${name}".`, true);
        return;
      }
      const wasStart = starts(preset);
      const renamed = mine().map((one) => (one.name === preset.name ? { ...one, name } : one));
      settings.set(PRESETS, renamed);
      if (wasStart) settings.set(START, { name });
      draw();
    }

    async function remove(preset: LayoutPreset): Promise<void> {
      const sure = await Dialogs.choose({
        title: `Delete "${preset.name}"?`,
        body: `The layout "${preset.name}" is deleted. The windows stay as they are.`,
        choices: [
          { label: "Cancel", value: false },
          { label: "Delete", value: true, primary: true },
        ],
      });
      if (sure !== true) return;
      if (starts(preset)) settings.set(START, null);
      const left = mine().filter((one) => one.name !== preset.name);
      settings.set(PRESETS, left);
      draw();
    }

    draw();
    Dialogs.open({ title: "Layouts", body, actions: [{ label: "Done", primary: true }] });
  }

  function apply(name: string): void {
    const preset = [...BUILT_IN, ...mine()].find((one) => one.name === name);
    if (preset) put(preset, true);
  }

  commands
    .register({
      id: "window.layout.save",
      label: "Save this layout…",
      run: save,
      hint: "Keep this arrangement of the windows as a layout of your own",
    })
    .register({
      id: "window.layout.manage",
      label: "Manage layouts…",
      run: manage,
      hint: "Choose the layout Corvane opens with, and rename or delete your own",
    });

  return {
    items,
    save,
    manage,
    apply,
    applyStart() {
      const preset = [...BUILT_IN, ...mine()].find(starts);
      if (preset) put(preset, true);
    },
    names: () => ({ builtIn: BUILT_IN.map(({ name }) => name), mine: mine().map(({ name }) => name) }),
  };
}

const ONE_WINDOW = "In a browser every window is docked here; the desktop app puts them on the other monitor.";

/** It never opens a window that waits to be asked for. */
function builtInLayout({ tree, closed }: BuiltIn, panes: readonly Pane[]) {
  const waiting = panes.filter(({ home }) => home?.onDemand).map(({ id }) => id);
  return { tree, closed: Object.fromEntries([...closed, ...waiting].map((id) => [id, "docked"])) };
}

async function asksToReplace(name: string): Promise<boolean> {
  const answer = await Dialogs.choose({
    title: `Replace "${name}"?`,
    body: `You already have a layout called "${name}". Replace it with this one?`,
    choices: [
      { label: "Cancel", value: false },
      { label: "Replace", value: true, primary: true },
    ],
  });
  return answer === true;
}
