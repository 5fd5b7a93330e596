import { h } from "../../base";
import "../../page/styles/index.css";
import { afterEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { CorvaneSettings, matching, type SettingsRow, type SettingsWindow } from "./settings";

let open: SettingsWindow | null = null;
afterEach(() => open?.close());

const rowsShown = () => [...document.querySelectorAll(".ui-title")].map((title) => title.textContent);
const search = (text: string) => page.getByRole("searchbox", { name: "Search settings" }).fill(text);

function settings(rows: SettingsRow[]): SettingsWindow {
  open = CorvaneSettings.open({
    start: "gone",
    sections: [
      { id: "gone", label: "Gone", groups: [{ title: "None", rows: [false] }] },
      { id: "look", label: "Appearance", groups: [{ title: "Size", rows }] },
    ],
  });
  return open;
}

test("a control gives its value to the app, and every row reads its own again", async () => {
  let on = false;
  settings([
    { id: "a", title: "Grid", control: { type: "switch", get: () => on, set: (value) => (on = value) } },
    {
      id: "b",
      title: "Now",
      desc: () => (on ? "The grid shows" : ""),
      control: { type: "value", text: () => String(on) },
    },
  ]);
  expect(open!.section()).toBe("look");
  const line = document.querySelector<HTMLElement>("[data-row=b] .ui-desc")!;
  expect(line.hidden).toBe(true);
  await page.getByRole("switch", { name: "Grid" }).click();
  expect(line.textContent).toBe("The grid shows");
  expect(document.querySelector("[data-row=b] .ui-value")?.textContent).toBe("true");
  on = false;
  const elsewhere = h("input", {});
  document.body.append(elsewhere);
  elsewhere.focus();
  page.getByRole("switch", { name: "Grid" }).element().focus();
  expect(line.hidden).toBe(true); // back from a window that changed it
  elsewhere.remove();
});

test.each([
  [true, 1],
  [false, 3],
])("a slider that waits for the release (%s) sets its value %i times", async (onRelease, times) => {
  let size = 2;
  const set = vi.fn((value: number) => (size = value));
  settings([
    {
      id: "s",
      title: "Size",
      control: { type: "slider", min: 0, max: 9, step: 1, get: () => size, set, text: String, onRelease },
    },
  ]);
  const range = page.getByRole("slider", { name: "Size" }).element() as HTMLInputElement;
  for (const value of [5, 7]) {
    range.value = String(value);
    range.dispatchEvent(new Event("input"));
  }
  range.dispatchEvent(new Event("change"));
  expect([set.mock.calls.length, size]).toEqual([times, 7]);
});

test("a row's button says what it does while the others wait", async () => {
  let finish = () => {};
  const run = async (ctx: { busy(on: boolean, text?: string): void; status(text: string, isErr?: boolean): void }) => {
    ctx.busy(true, "Saving…");
    await new Promise<void>((resolve) => (finish = resolve));
    ctx.busy(false);
    ctx.status("No room.", true);
  };
  settings([
    {
      id: "s",
      title: "Backup",
      buttons: [
        { label: "Save", run },
        { label: "Off", run, enabled: () => false },
      ],
    },
  ]);
  await page.getByRole("button", { name: "Save" }).click();
  const states = () =>
    [...document.querySelectorAll<HTMLButtonElement>(".ui-btns button")].map(({ disabled }) => disabled);
  expect([states(), document.querySelector(".ui-status")?.textContent]).toEqual([[true, true], "Saving…"]);
  finish();
  await expect.poll(() => states()).toEqual([false, true]);
  expect(document.querySelector(".ui-status.err")?.textContent).toBe("No room.");
});

test("a row whose words fail doesn't keep the search from the others", async () => {
  const desc = () => {
    throw new Error("gone");
  };
  settings([
    { id: "a", title: "One", desc },
    { id: "b", title: "Other" },
  ]);
  await search("oth");
  expect(rowsShown()).toEqual(["Other"]);
});

test("the search shows what matches and says how many", async () => {
  settings([
    { id: "a", title: "UI scale" },
    { id: "b", title: "Text size", keywords: ["font"] },
  ]);
  await search("fo");
  expect([rowsShown(), document.querySelector(".ui-found")?.textContent]).toEqual([
    ["Text size"],
    "1 setting matches.",
  ]);
  await search(" ale ");
  expect(document.querySelector(".ui-content")?.textContent).toBe('No settings match "ale".');
  let said = 0;
  const heard = new MutationObserver((changes) => (said += changes.length));
  heard.observe(document.querySelector(".ui-found")!, { childList: true, characterData: true, subtree: true });
  await search("ales");
  expect(document.querySelector(".ui-content")?.textContent).toBe('No settings match "ales".');
  expect(said).toBe(0); // it has been read out
  await userEvent.keyboard("{Tab}");
  open!.show("look");
  expect(rowsShown()).toEqual(["UI scale", "Text size"]);
});

test.each([
  ["ui sc", ["UI scale"]],
  ["scale ui", ["UI scale"]],
  ["ale", []],
  ["café", ["Cafe"]],
  ["-", ["UI scale", "Cafe"]],
])("typing %s finds %j", (typed, found) => {
  const rows = ["UI scale", "Cafe"].map((title) => ({ id: title, title }));
  const sections = [{ id: "x", label: "Look", groups: [{ title: "Words", rows }] }];
  expect(matching(sections, typed).flatMap((group) => group.rows.map(({ title }) => title))).toEqual(found);
});
