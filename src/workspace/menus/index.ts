import { Menus } from "../../frame";
import type { ItemList, MenuBar, MenuItem } from "../../frame/types";
import { $ } from "../page/basics";
import { textSizeSlider } from "../page/text-size";
import { canScale, uiScaleSlider } from "../page/ui-scale";
import type { Projects } from "../projects";
import type { Later, Workspace } from "../types";
import type { Layouts } from "../windows/layouts";
import type { EditMode } from "./edit-mode";

const LINE: MenuItem = { separator: true };
const command = (id: string): MenuItem => ({ command: id });
const commands = (...ids: string[]): MenuItem[] => ids.map(command);

type Needs = Pick<Workspace, "edition" | "settings" | "commands" | "panes" | "manager">;

/**
 * The menu bar: it only names commands, which are registered beside what carries them out. Menus whose items are
 * functions are made afresh each time they open.
 */
export function createMenus(ws: Needs, later: Later<"chain" | "layouts" | "mode" | "projects">): MenuBar {
  const { VIEWER } = ws.edition;
  const all = [
    { id: "file", label: "File", items: () => fileItems(ws, later().projects) },
    !VIEWER && { id: "edit", label: "Edit", items: () => editItems(later().mode) },
    { id: "view", label: "View", items: () => viewItems(ws) },
    !VIEWER && { id: "projects", label: "Project", items: () => later().projects.items() },
    { id: "window", label: "Window", items: () => windowItems(ws, later().layouts) },
    { id: "help", label: "Help", items: commands("help.shortcuts", "help.about") },
  ];
  return Menus.attach({
    bar: $("#menubar"),
    commands: ws.commands,
    menus: all.filter((menu) => menu !== false),
    look() {
      const { graph, path } = later().chain;
      return { doc: graph?.doc ?? null, path };
    },
  });
}

const fileItems = ({ edition }: Needs, projects: Projects): ItemList => [
  !edition.VIEWER && command("file.new"),
  command("file.open"),
  { label: "Open recent", items: () => projects.recentItems() },
  LINE,
  command("file.download"),
  LINE,
  command("file.settings"),
];

const editItems = ({ edit }: EditMode): ItemList => [
  ...(edit ? [] : [{ heading: "View mode: turn on View › Edit mode" }, LINE]),
  { heading: "The open document" },
  command("edit.openDocument"),
  LINE,
  { heading: "DeedMap" },
  command("map.location"),
];

const viewItems = (ws: Needs): ItemList => [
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
  canScale()
    ? {
        label: "UI scale",
        hint: "Everything on the screen larger or smaller: text, buttons, the logo and the windows",
        slider: uiScaleSlider(ws.settings),
      }
    : command("view.uiScaleBrowser"),
];

const windowItems = ({ panes, manager }: Needs, layouts: Layouts): ItemList => [
  ...panes.map(({ id }) => command(`window.${id}`)),
  LINE,
  manager.canPop && { label: "In a window of its own", items: panes.map(({ id }) => command(`window.own.${id}`)) },
  { label: "Layouts", items: () => layouts.items() },
  LINE,
  ...commands("window.hideAll", "window.showAll"),
  LINE,
  command("window.resetLayout"),
];
