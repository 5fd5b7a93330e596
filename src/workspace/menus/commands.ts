import { CorvaneLook } from "../../frame";
import type { Mode } from "../../frame/types";
import { LocalApi } from "../../store";
import type { Workspace } from "../context";
import { WINDOWS } from "../windows/panes";

const MODES: readonly [mode: Mode, label: string, hint: string][] = [
  ["light", "Light", "The light version of the theme"],
  ["dark", "Dark", "The dark version of the theme"],
  ["system", "Match device", "Light or dark as this device is set"],
];

/** What the menus, their keys and other windows can ask for. */
export function install(ws: Workspace): void {
  fileCommands(ws);
  windowCommands(ws);
  viewCommands(ws);
  mapCommands(ws);
}

function fileCommands(ws: Workspace): void {
  ws.commands
    .register({
      id: "file.new",
      label: "New project…",
      enabled: () => !LocalApi.readOnly,
      run: () => ws.newProject(),
      hint: "A new project: a DeedMap and its chain of title",
    })
    .register({
      id: "file.open",
      label: "Open project…",
      shortcut: "Mod+O",
      run: () => ws.openProjectDialog(),
      hint: "A project here, or a .corvane file",
    })
    .register({
      id: "file.download",
      label: "Download",
      shortcut: "Mod+Shift+S",
      enabled: () => !!ws.deedmap.path,
      run: () => ws.downloadProject(),
      hint: "The whole project as one .corvane file, with every document it uses",
    })
    .register({
      id: "project.all",
      label: "All Projects…",
      run: () => ws.openProjectDialog(),
      hint: "Every project, to open one",
    })
    .register({
      id: "edit.openDocument",
      label: "Open in Document Viewer…",
      enabled: () => !!(ws.deedmap.path ?? ws.chain.path),
      run: () => ws.openDocumentDialog(),
      hint: "Show another of the project's documents or scans in the Document Viewer",
    });
}

function windowCommands(ws: Workspace): void {
  const { commands, windows } = ws;
  for (const { id, title, ...more } of WINDOWS) {
    commands.register({
      id: `window.${id}`,
      label: title,
      ...more,
      checkbox: true,
      checked: () => windows.isOpen(id),
      run: () => windows.toggle(id),
      hint: `Show or close the ${title} window`,
    });
    if (!windows.canPop) continue;
    commands.register({
      id: `window.own.${id}`,
      label: title,
      ...more,
      checkbox: true,
      checked: () => windows.isPopped(id),
      run() {
        if (windows.isPopped(id)) windows.popBack(id);
        else if (!windows.popOut(id)) ws.toast(`Corvane couldn't open a window of its own for ${title}.`, true);
      },
      hint: `Open ${title} in a window of its own, to move it to another monitor (untick to put it back here)`,
    });
  }
  commands
    .register({
      id: "window.hideAll",
      label: "Hide all",
      enabled: () => WINDOWS.some(({ id }) => windows.isOpen(id)),
      run: windows.hideAll,
      hint: "Close every window (Show all brings them back as they were)",
    })
    .register({
      id: "window.showAll",
      label: "Show all",
      enabled: () => WINDOWS.some(({ id }) => !windows.isOpen(id)),
      run: windows.showAll,
      hint: "Open every window",
    })
    .register({
      id: "window.resetLayout",
      label: "Reset layout",
      run: windows.reset,
      hint: "Every window open and where it was at first",
    })
    .register({
      id: "window.layout.save",
      label: "Save this layout…",
      run: () => ws.saveLayout(),
      hint: "Keep this arrangement of the windows as a layout of your own",
    })
    .register({
      id: "window.layout.manage",
      label: "Manage layouts…",
      run: () => ws.manageLayouts(),
      hint: "Choose the layout Corvane opens with, and rename or delete your own",
    });
}

function viewCommands(ws: Workspace): void {
  const { commands, deedmap } = ws;
  deedmap.setCrosshair(ws.store.get<unknown>("crosshair", false) === true);
  commands
    .register({
      id: "view.crosshair",
      label: "Crosshair",
      toggle: true,
      checked: () => deedmap.crosshair,
      run() {
        deedmap.setCrosshair(!deedmap.crosshair);
        ws.store.set("crosshair", deedmap.crosshair);
      },
      hint: "On DeedMap, a CAD crosshair in place of the pointer: lines across the map with a pick box where they cross",
    })
    .register({
      id: "view.units",
      label: "Units & rounding…",
      run() {
        ws.windows.open("map");
        requestAnimationFrame(() => deedmap.openUnits() || ws.unitsDialog());
      },
      hint: "The units you see, each with its rounding, and bearings' rounding",
    })
    .register({
      id: "view.projectUnits",
      label: "Project's units…",
      run: () => ws.unitsDialog(),
      hint: "The project's own units and rounding, and your default for new projects",
    })
    .register({
      id: "view.copyCoords",
      label: "Copy coordinates…",
      enabled: () => !!deedmap.path,
      run() {
        ws.windows.open("map");
        deedmap.copyCoordinates();
      },
      hint: "Click a point on the map: its coordinates (map, state plane or UTM, latitude and longitude) go to the clipboard",
    })
    .register({
      id: "view.uiScaleBrowser",
      label: "UI scale: your browser's zoom (Ctrl + / Ctrl −)",
      enabled: () => false,
      run() {},
      hint: "In a browser, its own zoom scales everything: Ctrl and + or − (⌘ on a Mac). The desktop app has a slider here.",
    })
    .register({
      id: "view.theme.classic",
      label: "Classic",
      radio: true,
      checked: () => CorvaneLook.look() === "fieldbook",
      run: () => CorvaneLook.setLook("fieldbook"),
      hint: "Ink on paper, the survey grid behind the windows, square corners",
    })
    .register({
      id: "view.theme.navy",
      label: "Navy",
      radio: true,
      checked: () => CorvaneLook.look() !== "fieldbook",
      run: () => CorvaneLook.setLook(""),
      hint: "Corvane navy, with rounded windows",
    });
  for (const [mode, label, hint] of MODES)
    commands.register({
      id: `view.mode.${mode}`,
      label,
      hint,
      radio: true,
      checked: () => CorvaneLook.mode() === mode,
      run: () => CorvaneLook.setMode(mode),
    });
}

function mapCommands(ws: Workspace): void {
  if (ws.edition.VIEWER) return;
  ws.commands.register({
    id: "map.location",
    label: "Map location…",
    enabled: () => ws.editOn && !!ws.deedmap.path && ws.deedmap.writable,
    run() {
      ws.windows.open("map");
      ws.deedmap.openLocation();
    },
    hint: "Place the map in State Plane, UTM or latitude and longitude: by one point, or by tying points to known coordinates",
  });
}
