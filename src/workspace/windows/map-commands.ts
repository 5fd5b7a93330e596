import type { Workspace } from "../types";

type Needs = Pick<Workspace, "commands" | "settings" | "edition" | "map" | "manager" | "mode" | "calibration">;

/** What the menus ask of the map. */
export function offerMapCommands(ws: Needs): void {
  const { commands, settings, edition, map, manager } = ws;
  map.setCrosshair(settings.get<unknown>("crosshair", false) === true);
  commands
    .register({
      id: "view.crosshair",
      label: "Crosshair",
      toggle: true,
      checked: () => map.crosshair,
      run() {
        map.setCrosshair(!map.crosshair);
        settings.set("crosshair", map.crosshair);
      },
      hint: "On DeedMap, a CAD crosshair in place of the pointer: lines across the map with a pick box where they cross",
    })
    .register({
      id: "view.copyCoords",
      label: "Copy coordinates…",
      enabled: () => !!map.path,
      run() {
        manager.open("map");
        map.copyCoordinates();
      },
      hint: "Click a point on the map: its coordinates (map, state plane or UTM, latitude and longitude) go to the clipboard",
    });
  if (edition.EDITS) offerMapTools(ws);
  settings.rows("appearance", "DeedMap", () => [
    {
      id: "crosshair",
      title: "Crosshair on DeedMap",
      scope: "device",
      desc: "A CAD crosshair in place of the pointer: lines across the map, with a pick box where they cross.",
      control: {
        type: "switch",
        get: () => map.crosshair,
        set: () => commands.run("view.crosshair"),
      },
    },
  ]);
}

/** What changes the map by hand. Each opens the map's window first. */
function offerMapTools({ commands, map, manager, mode, calibration }: Needs): void {
  const { lotEditor } = map;
  const canChange = () => mode.edit && !!map.path && map.writable;
  const onMap = (tool: () => unknown) => () => {
    manager.open("map");
    tool();
  };
  if (lotEditor)
    commands.register({
      id: "map.editLots",
      label: "Edit lots on the map",
      checkbox: true,
      enabled: canChange,
      checked: () => lotEditor.on,
      run(wanted?: unknown) {
        const on = typeof wanted === "boolean" ? wanted : !lotEditor.on;
        if (on) manager.open("map");
        lotEditor.setOn(on);
      },
      hint: "Draw monuments, boundary lines and lots by hand, or from a deed's bearings and distances",
    });
  if (calibration)
    commands.register({
      id: "map.sizeRotation",
      label: "Scale & Orientation…",
      enabled: canChange,
      run: onMap(calibration.open),
      hint: "Scale and turn the tax map sheet: by hand, from its scale bar or north arrow, or roughly by eye",
    });
  commands.register({
    id: "map.location",
    label: "Map location…",
    enabled: canChange,
    run: onMap(map.openLocation),
    hint: "Place the map in State Plane, UTM or latitude and longitude: by one point, or by tying points to known coordinates",
  });
}
