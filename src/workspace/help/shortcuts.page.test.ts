import { afterEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { CorvaneKeys, Menus } from "../../frame";
import { shortcutsDialog } from "./shortcuts";

afterEach(() => {
  CorvaneKeys.resetAll();
  document.body.replaceChildren();
});

test("a shortcut takes the next keys pressed, and another's only when asked", async () => {
  // biome-ignore lint/suspicious/noExplicitAny: only what it uses
  shortcutsDialog({ edition: { EDITS: true }, commands: Menus.createCommands() } as any);
  const key = () => document.querySelector('[data-key="flow.zoomIn"]')!;
  const press = async (keys: string) => {
    await userEvent.click(key());
    await userEvent.keyboard(keys);
  };
  await press("{Escape}"); // ends the waiting, not the dialog
  expect(CorvaneKeys.keys("flow.zoomIn")).toEqual(["+", "="]);
  await press("{Shift}f"); // DeedMap's F is another window's
  expect(CorvaneKeys.keys("flow.zoomIn")).toEqual(["F"]);
  await press("{Tab}");
  expect(CorvaneKeys.keys("flow.zoomIn")).toEqual(["F"]);

  await press("{F10}");
  await expect.element(page.getByText("F10 is already The menu bar (Everywhere).")).toBeVisible();
  expect(CorvaneKeys.keys("app.menubar")).toEqual(["F10"]);
  await page.getByRole("button", { name: "Use Here" }).click();
  expect([CorvaneKeys.keys("flow.zoomIn"), CorvaneKeys.keys("app.menubar")]).toEqual([["F10"], []]);
});
