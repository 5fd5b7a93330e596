import { afterEach, expect, test } from "vitest";
import { h } from "../../base";
import { Menus } from "../../frame";
import type { MenuItem } from "../../frame/types";
import type { Pane } from "../windows/row";
import { createMenus } from "./index";

afterEach(() => document.body.replaceChildren());

test("each window has its entry in the Window menu, in the order of their table", () => {
  document.body.append(h("div", { id: "menubar" }));
  const panes = ["map", "survey", "chat", "work"].map((id) => ({ id }) as Pane);
  const commands = Menus.createCommands();
  for (const { id } of panes) commands.register({ id: `window.${id}`, label: id, run() {} });
  const edition = { VIEWER: true, EDITS: false, CHAT: true };
  const bar = createMenus({ edition, panes, commands, manager: { canPop: false } } as never, () => ({}) as never);
  const entries = (bar.items("window") as MenuItem[]).map(({ command, separator }) => (separator ? "–" : command));
  expect(entries.slice(0, 5)).toEqual(["window.map", "window.survey", "window.chat", "–", "window.work"]);
});
