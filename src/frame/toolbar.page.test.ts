import { afterEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { h } from "../base";
import { madeUpPage } from "./made-up-page.fixture";
import { asToolbar } from "./toolbar";

const button = (text: string, more = {}) => h("button", { type: "button", text, ...more });
const focused = () => document.activeElement?.textContent;

afterEach(() => document.body.replaceChildren());

test("a toolbar is one stop, and its buttons are reached by arrows, Home and End", async () => {
  const hidden = button("Hidden", { style: "display: none" });
  const bar = h("div", { role: "toolbar" }, hidden, button("Fit"), button("Off", { disabled: true }), button("Save"));
  document.body.append(button("Before"), bar, button("After"));
  asToolbar(bar);
  await page.getByText("Before").click();
  const seen: unknown[] = [];
  for (const key of ["{Tab}", "{ArrowRight}", "{ArrowRight}", "{End}", "{Tab}", "{Shift>}{Tab}{/Shift}", "{Home}"]) {
    await userEvent.keyboard(key);
    seen.push(focused());
  }
  expect(seen).toEqual(["Fit", "Save", "Fit", "Save", "After", "Save", "Fit"]);
});

test("a list of tabs is entered at the chosen one, also when another one is chosen or it goes away", async () => {
  const tab = (text: string, chosen: boolean) => button(text, { role: "tab", "aria-selected": String(chosen) });
  const tabs = h("div", { role: "tablist" }, tab("Deed", false), tab("Plan", true), tab("Will", false));
  document.body.append(tabs);
  asToolbar(tabs);
  const stops = () =>
    [...tabs.querySelectorAll("button")].filter(({ tabIndex }) => !tabIndex).map((each) => each.textContent);
  await expect.poll(stops).toEqual(["Plan"]);
  tabs.children[1]!.remove();
  await expect.poll(stops).toEqual(["Deed"]);
  tabs.children[1]!.setAttribute("aria-selected", "true");
  await expect.poll(stops).toEqual(["Will"]);
});

test("a window's header, where Tab stops once, is told as a toolbar", async () => {
  const { destroy } = madeUpPage();
  const header = page.getByRole("toolbar", { name: "Chain of Title" });
  await expect.element(header.getByRole("button", { name: "Close the Chain of Title window" })).toBeVisible();
  destroy();
});
