import "../page/styles/index.css";
import { afterEach, beforeEach, expect, test } from "vitest";
import { CorvaneLook as look } from "./look";

const reset = () => {
  localStorage.clear();
  look.apply();
};
beforeEach(reset);
afterEach(reset);

const root = document.documentElement;
const shown = () => [root.dataset.look, root.dataset.theme];
const colour = (name: string) => getComputedStyle(root).getPropertyValue(name);

test("Navy follows the computer; Classic is light until its owner says otherwise", () => {
  expect(shown()).toEqual([undefined, undefined]);
  look.setLook("fieldbook");
  expect([shown(), look.dark()]).toEqual([["fieldbook", "light"], false]);
  look.setMode("system");
  expect(shown()).toEqual(["fieldbook", undefined]);
  look.setMode("dark");
  look.setLook("plaid" as never);
  expect([shown(), look.dark()]).toEqual([["fieldbook", "dark"], true]);
});

test("what the storage holds by mistake counts as nothing", () => {
  localStorage.setItem("corvane.next.look", "fieldbook"); // no JSON
  localStorage.setItem("corvane.next.mode", '"dusk"');
  expect([look.look(), look.mode()]).toEqual(["", "system"]);
});

test("a canvas reads plain colours that follow the mode", () => {
  look.setMode("light");
  const light = colour("--dm-bg");
  look.setMode("dark");
  expect([light, colour("--dm-bg")]).toEqual(["rgb(255, 255, 255)", expect.stringMatching(/^rgb\(\d+, \d+, \d+\)$/)]);
  expect(colour("--dm-bg")).not.toBe(light);
  expect(colour("--gap")).toBe("4px");
});
