import { h, svg } from "../base";
import { iconMarkup } from "./icons";
import { Menus } from "./menus";
import type { Commands } from "./menus/commands";
import { Windows } from "./windows";
import type { WindowManager, WindowSpec, WindowsOptions } from "./windows/types";

/** The frame around made-up windows, for its tests and for looking at it. */
export interface MadeUpPage {
  commands: Commands;
  windows: WindowManager;
  /** The pane of a window. */
  pane(id: string): HTMLElement;
  destroy(): void;
}

const CONTENTS: [id: string, title: string, body: () => HTMLElement][] = [
  ["map", "DeedMap", map],
  ["doc", "Document Viewer", deed],
  ["chain", "Chain of Title", chain],
  ["flow", "Title Flow", owners],
];

export function madeUpPage(
  options: Partial<WindowsOptions> = {},
  more: Partial<WindowSpec> = {},
  contents = CONTENTS,
): MadeUpPage {
  const bar = h("div", { class: "menubar" });
  const workspace = h("main", { style: "flex: 1; min-height: 0" });
  const name = h("h1", { text: "Howe Farm", style: "font: inherit; margin-left: auto" });
  const page = h("div", { class: "shell" }, h("header", { class: "appbar" }, bar, name), workspace);
  const specs = contents.map(([id, title, body]) => {
    const head = h("div", { class: "pane-head" }, h("h2", { class: "pane-title", text: title }));
    const content = h("div", { tabindex: 0, role: "group", "aria-label": title, style: BODY }, body());
    const el = h("section", { class: "pane", "aria-label": `${title} window` }, head, content);
    workspace.append(el);
    return { ...more, id, el, head, title };
  });
  document.body.append(page);
  const windows = Windows.attach({ workspace, windows: specs, ...options });
  const commands = menus(bar, windows);
  return {
    commands,
    windows,
    pane: (id) => specs.find((spec) => spec.id === id)!.el,
    destroy() {
      for (const { id } of commands.list()) commands.unregister(id); // or the next page's keys would run them too
      document.body.replaceChildren();
    },
  };
}

function menus(bar: HTMLElement, windows: WindowManager): Commands {
  const commands = Menus.createCommands();
  for (const [id, title] of CONTENTS) {
    const checked = () => windows.isOpen(id);
    commands.register({ id: `window.${id}`, label: title, run: () => windows.toggle(id), checked, checkbox: true });
  }
  commands
    .register({ id: "window.hideAll", label: "Hide all", shortcut: "Alt+H", run: windows.hideAll })
    .register({ id: "window.showAll", label: "Show all", shortcut: "Alt+S", run: windows.showAll })
    .register({ id: "window.reset", label: "Reset layout", run: windows.reset });

  const edges = (["left", "right", "top", "bottom"] as const).map((side) => ({
    label: `Title Flow along the ${side}`,
    run: () => windows.dockEdge("flow", side),
  }));
  const items = [
    ...CONTENTS.map(([id]) => ({ command: `window.${id}` })),
    { separator: true },
    { command: "window.hideAll" },
    { command: "window.showAll" },
    { separator: true },
    { label: "Dock", items: edges },
    { command: "window.reset" },
  ];
  const open = { label: "Open project…", icon: iconMarkup("open"), run: () => {} };
  Menus.attach({
    bar,
    commands,
    menus: [
      { id: "file", label: "File", items: [open] },
      { id: "window", label: "Window", items },
    ],
  });
  return commands;
}

const BODY = "flex: 1; min-height: 0; overflow: auto; background: var(--paper); font: var(--fs-3) / 1.5 var(--font)";

function map(): HTMLElement {
  const lots = [
    "M40 60 210 30 250 190 70 220z",
    "M210 30 390 50 400 210 250 190z",
    "M70 220 250 190 400 210 380 340 90 350z",
  ];
  const drawing = svg("svg", {
    viewBox: "0 0 440 380",
    role: "img",
    "aria-label": "Three lots",
    style: "width: 100%; height: 100%",
  });
  drawing.append(...lots.map((d) => svg("path", { d, fill: "none", stroke: "var(--series-1)", "stroke-width": 1.5 })));
  return h("div", { style: "height: 100%; background: var(--dm-bg)" }, drawing);
}

function deed(): HTMLElement {
  const calls = [
    "Beginning at a stake and stones at the southwest corner of land of Amos Howe,",
    "thence north 14 degrees east, twenty two rods to a white oak,",
    "thence south 76 degrees east by the wall, thirty rods to the county road,",
    "thence by said road to the bound begun at, be the same more or less.",
  ];
  return h("article", { style: "max-width: 60ch; padding: var(--sp-5)" }, ...calls.map((text) => h("p", { text })));
}

function chain(): HTMLElement {
  const rows = [
    ["1794", "Warranty deed", "Ebenezer Howe to Amos Howe"],
    ["1821", "Mortgage", "Amos Howe to the Groton Bank"],
    ["1822", "Discharge", "the Groton Bank to Amos Howe"],
    ["1856", "Probate", "estate of Amos Howe to Lydia Howe"],
  ];
  const cell = (text: string) =>
    h("td", { text, style: "padding: var(--sp-3) var(--sp-4); border-bottom: 1px solid var(--line)" });
  return h(
    "table",
    { style: "width: 100%; border-collapse: collapse" },
    h("tbody", {}, ...rows.map((row) => h("tr", {}, ...row.map(cell)))),
  );
}

function owners(): HTMLElement {
  const names = ["Ebenezer Howe", "Amos Howe", "Lydia Howe", "Groton Water Company"];
  return h("ol", { style: "padding: var(--sp-4) var(--sp-7)" }, ...names.map((text) => h("li", { text })));
}
