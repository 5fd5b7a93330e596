import { expect, test } from "vitest";
import { createSettings } from "./settings";

test("the settings window shows sections and groups in their own order, whoever adds rows first", () => {
  const settings = createSettings();
  const add = (section: string, group: string, id: string) => settings.rows(section, group, () => [{ id, title: id }]);
  add("look", "Map", "crosshair");
  add("about", "Version", "version");
  settings.section({ id: "about", label: "About", order: 9, groups: ["Version"] });
  settings.section({ id: "look", label: "Look", order: 1, groups: ["Theme", "Map"] });
  add("look", "Theme", "mode");
  add("look", "Map", "grid");
  const shown = settings
    .sections()
    .flatMap(({ id, groups }) =>
      groups.map((group) => group && `${id} ${group.title}: ${group.rows.flatMap((row) => (row ? row.id : []))}`),
    );
  expect(shown).toEqual(["look Theme: mode", "look Map: crosshair,grid", "about Version: version"]);
});
