import { Menus } from "../../frame";
import type { ItemList, MenuItem } from "../../frame/types";
import type { Workspace } from "../context";
import { $ } from "../page/basics";
import { textSizeSlider } from "../page/text-size";
import { WINDOWS } from "../windows/panes";

const LINE: MenuItem = { separator: true };
const command = (id: string): MenuItem => ({ command: id });
const commands = (...ids: string[]): MenuItem[] => ids.map(command);

/** The menu bar. Menus whose items are functions are made afresh each time they open. */
export function install(ws: Workspace): void {
  const { VIEWER } = ws.edition;
  const all = [
    { id: "file", label: "File", items: () => fileItems(ws) },
    !VIEWER && { id: "edit", label: "Edit", items: () => editItems(ws) },
    { id: "view", label: "View", items: () => viewItems(ws) },
    !VIEWER && { id: "projects", label: "Project", items: () => ws.projectItems() },
    { id: "window", label: "Window", items: () => windowItems(ws) },
    { id: "help", label: "Help", items: commands("help.shortcuts", "help.about") },
  ];
  ws.menus = Menus.attach({
    bar: $("#menubar"),
    commands: ws.commands,
    menus: all.filter((menu) => menu !== false),
    look: () => ({ doc: ws.chain.graph?.doc ?? null, path: ws.chain.path }),
  });
}

const fileItems = (ws: Workspace): ItemList => [
  !ws.edition.VIEWER && command("file.new"),
  command("file.open"),
  { label: "Open recent", items: () => ws.recentItems() },
  LINE,
  command("file.download"),
  LINE,
  command("file.settings"),
];

const editItems = (ws: Workspace): ItemList => [
  ...(ws.editOn ? [] : [{ heading: "View mode: turn on View › Edit mode" }, LINE]),
  { heading: "The open document" },
  command("edit.openDocument"),
  LINE,
  { heading: "DeedMap" },
  command("map.location"),
];

const viewItems = (ws: Workspace): ItemList => [
  ...(ws.edition.VIEWER ? [] : [command("mode.edit"), LINE]),
  {
    label: "Theme",
    items: [
      ...commands("view.theme.classic", "view.theme.navy"),
      LINE,
      ...commands("view.mode.light", "view.mode.dark", "view.mode.system"),
    ],
  },
  ...commands("view.crosshair", "view.units", "view.copyCoords"),
  LINE,
  {
    label: "Text size",
    hint: "The size of the interface's text (the map's lettering keeps its size)",
    slider: textSizeSlider(ws),
  },
  command("view.uiScaleBrowser"),
];

const windowItems = (ws: Workspace): ItemList => [
  ...WINDOWS.map(({ id }) => command(`window.${id}`)),
  LINE,
  ws.windows.canPop && { label: "In a window of its own", items: WINDOWS.map(({ id }) => command(`window.own.${id}`)) },
  { label: "Layouts", items: () => ws.layoutItems() },
  LINE,
  ...commands("window.hideAll", "window.showAll"),
  LINE,
  command("window.resetLayout"),
];
