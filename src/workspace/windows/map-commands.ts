import type { Workspace } from "../types";

type Needs = Pick<Workspace, "commands" | "settings" | "edition" | "map" | "manager" | "mode">;

/** What the menus ask of the map. */
export function offerMapCommands({ commands, settings, edition, map, manager, mode }: Needs): void {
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
  if (!edition.VIEWER)
    commands.register({
      id: "map.location",
      label: "Map location…",
      enabled: () => mode.edit && !!map.path && map.writable,
      run() {
        manager.open("map");
        map.openLocation();
      },
      hint: "Place the map in State Plane, UTM or latitude and longitude: by one point, or by tying points to known coordinates",
    });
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
