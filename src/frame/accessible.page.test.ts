import { h } from "../base";
import "../page/styles/index.css";
import axe from "axe-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { Dialogs } from "./dialogs";
import { CorvaneSettings } from "./dialogs/settings";
import { CorvaneLook, type Look, type Mode } from "./look";
import { Menus } from "./menus";
import type { MenuBar } from "./menus/bar";
import { CorvaneReport } from "./report";

const element = h("div", {});
const commands = Menus.createCommands();
const run = () => {};
const slider = { min: 0, max: 9, step: 1, get: () => 4, set: run, text: String };
const ticked = { run, checked: () => true };

beforeAll(() => {
  document.documentElement.lang = "en";
  document.title = "Corvane";
  document.body.append(h("header", { class: "appbar" }, element), h("main", {}, h("h1", { text: "Howe Farm" })));
  bar = Menus.attach({
    bar: element,
    commands,
    menus: [
      {
        id: "view",
        label: "View",
        items: [
          { heading: "Theme" },
          { label: "Navy", radio: true, ...ticked },
          { label: "Grid", checkbox: true, ...ticked },
          { label: "Nano", toggle: true, badge: "Beta", ...ticked },
          { label: "Undo", shortcut: "Mod+Z" },
          { separator: true },
          { label: "Text size", slider },
        ],
      },
    ],
  });
});
afterEach(() => {
  bar.close();
  for (const back of document.querySelectorAll<HTMLElement & { corvaneClose(): void }>(".dlg-back"))
    back.corvaneClose();
});
afterAll(() => {
  localStorage.clear();
  CorvaneLook.apply();
});

let bar: MenuBar;

const scenes: Record<string, () => unknown> = {
  menu: () => bar.open("view"),
  prompt: () =>
    Dialogs.prompt({ title: "Rename", label: "Name", hint: "As the deeds call it", check: { label: "Too" } }),
  wait: () => Dialogs.openWhenHere(new Promise(() => {}), run),
  report: () => CorvaneReport.open({ api: { apiJSON: async () => ({}) }, context: () => ({ project: { map: "a" } }) }),
  settings: () =>
    CorvaneSettings.open({
      sections: [
        {
          id: "look",
          label: "Appearance",
          intro: "How it looks.",
          groups: [
            {
              title: "Theme",
              rows: [
                { id: "a", title: "Grid", scope: "device", control: { type: "switch", get: () => true, set: run } },
                { id: "b", title: "Size", scope: "firm", desc: "Of words", control: { type: "slider", ...slider } },
                {
                  id: "c",
                  title: "Room",
                  control: { type: "value", text: "12 MB" },
                  buttons: [{ label: "Empty", run }],
                },
                {
                  id: "d",
                  title: "Theme",
                  control: { type: "seg", options: [{ value: "a", label: "Navy" }], get: () => "a", set: run },
                },
              ],
            },
          ],
        },
      ],
    }),
};

const looks: [Look, Mode][] = [
  ["", "light"],
  ["", "dark"],
  ["fieldbook", "light"],
  ["fieldbook", "dark"],
];

test.each(looks.flatMap(([look, mode]) => Object.keys(scenes).map((scene) => [look || "navy", mode, scene] as const)))(
  "in %s, %s, everybody can use the %s",
  async (look, mode, scene) => {
    CorvaneLook.setLook(look === "navy" ? "" : look);
    CorvaneLook.setMode(mode);
    scenes[scene]!();
    await new Promise((resolve) => setTimeout(resolve)); // the dialog takes the focus
    for (const rising of document.getAnimations()) rising.finish();
    const { violations } = await axe.run({ rules: { region: { enabled: false } } }); // a menu opens over the whole page
    expect(violations.map(({ id, nodes }) => `${id}: ${nodes.map(({ html }) => html).join(" ")}`)).toEqual([]);
  },
);
