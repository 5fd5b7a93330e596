import { afterEach, expect, test } from "vitest";
import { cdp, page, userEvent } from "vitest/browser";
import "../page/styles/index.css";
import { drag, touch } from "../frame/mouse.fixture";
import { create } from "./timeline";
import { strip } from "./timeline-strip";

afterEach(() => document.body.replaceChildren());

function stripOf() {
  const stage = document.createElement("div");
  stage.style.cssText = "position: relative; width: 500px; height: 200px";
  document.body.append(stage);
  const timeline = create();
  const { el } = strip({ stage, timeline });
  return { stage, timeline, el };
}

test("the strip over the map shows with a chain's dates, and its label stays inside", async () => {
  const { stage, timeline, el } = stripOf();
  expect([el.hidden, stage.className]).toEqual([true, ""]);
  timeline.setRange(1900, 2000);
  expect([el.hidden, stage.className]).toEqual([false, "tl-on"]);

  const { left, right, y } = el.getBoundingClientRect();
  const label = () => el.querySelector(".tl-label")!.getBoundingClientRect();
  expect(label().left).toBeGreaterThanOrEqual(left + 2);
  await drag({ x: left + 100, y: y + 15 }, { x: right + 40, y: y + 90 });
  expect(timeline.value).toBe(1900);
  expect(label().right).toBeLessThanOrEqual(right - 2);

  await userEvent.keyboard("{Shift>}{ArrowLeft}{/Shift}");
  expect(page.getByRole("slider").element().getAttribute("aria-valuetext")).toBe("Jan 1910");
  await userEvent.keyboard("{PageUp}{ArrowUp}{ArrowUp}{ArrowDown}{PageDown}{PageDown}");
  expect(timeline.value).toBe(1901);
  timeline.clear();
  expect([el.hidden, stage.className]).toEqual([true, ""]);
});

test("a finger sets the strip's date by a tap or a drag along it, and not as it scrolls a phone's windows", async () => {
  const { stage, timeline, el } = stripOf();
  stage.classList.add("wm-stacked");
  timeline.setRange(1900, 2000);
  const { left, right, y } = el.getBoundingClientRect();
  const at = (x: number, down = 15) => [{ x, y: y + down }];
  await touch(at(right - 2));
  await expect.poll(() => timeline.value).toBe(1900);
  await touch(...[15, 45, 75, 105].map((down) => at(left + 50, down)));
  expect(timeline.value).toBe(1900);
  await touch(at(left + 90), at(left + 50), at(left + 2));
  await expect.poll(() => timeline.value).toBe(2000);

  stage.classList.remove("wm-stacked"); // a tablet: nothing scrolls there, and a drag may set out askew
  await touch(at(left + 50), at(left + 52, 45), at(right - 2, 45));
  await expect.poll(() => timeline.value).toBe(1900);
});

test("M snaps to the marked date, and passes on without one", async () => {
  const { timeline, el } = stripOf();
  timeline.setRange(1900, 2000);
  el.focus();
  let passed = 0;
  document.body.addEventListener("keydown", ({ defaultPrevented }) => void (passed += defaultPrevented ? 0 : 1), {
    once: true,
  });
  await userEvent.keyboard("m");
  timeline.setMark({ key: 1950.5, label: "Signed" });
  await userEvent.keyboard("m");
  expect([passed, timeline.value, timeline.atMark]).toEqual([1, 1950.5, true]);
});

test("in high contrast the date's line still stands out from the strip", async () => {
  const contrast = (value: string) =>
    cdp().send("Emulation.setEmulatedMedia", { features: [{ name: "forced-colors", value }] });
  await contrast("active");
  const { timeline, el } = stripOf();
  timeline.setRange(1900, 2000);
  const ground = (element: Element) => getComputedStyle(element).backgroundColor;
  const grounds = [el, el.querySelector(".tl-thumb")!].map(ground);
  await contrast("none");
  expect(grounds[1]).not.toBe(grounds[0]);
});
