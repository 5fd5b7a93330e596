import { afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { CorvaneUpdateBar, watchLevels } from "./update-bar";

beforeAll(watchLevels);
beforeEach(() => {
  document.body.innerHTML = '<div class="shell"><header class="appbar"></header><main></main></div>';
});
afterEach(() => document.body.replaceChildren());

const say = (kind: string, text = kind) =>
  window.dispatchEvent(new CustomEvent("corvane:apilevel", { detail: { kind, text, reload: "Reload now" } }));
const bars = () =>
  [...document.querySelectorAll(".appbar + .update-bar")].map((bar) => bar.querySelector("span")?.textContent);

test("one bar stands below the app bar, and being too old says more than an update", () => {
  say("updated", "");
  expect(document.querySelector(".update-bar")).toBeNull();
  say("updated");
  say("updated", "again");
  expect(bars()).toEqual(["updated"]);
  say("old");
  say("updated");
  expect(bars()).toEqual(["old"]);
});

test("a check that says no keeps the page, and is asked again", async () => {
  const check = vi.fn(async () => false);
  CorvaneUpdateBar.beforeReload(check);
  say("old");
  const button = page.getByRole("alert").getByRole("button", { name: "Reload now" });
  await button.click();
  await button.click();
  expect(check).toHaveBeenCalledTimes(2);
});
