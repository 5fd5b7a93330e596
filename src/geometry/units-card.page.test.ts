import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import "../page/styles/tokens.css";
import "./units-card.css";
import { CorvaneUnits } from "./units";
import { UnitsCard } from "./units-card";

const toast = vi.fn();
let stage: HTMLElement;

beforeEach(() => {
  localStorage.clear();
  toast.mockClear();
  stage = document.createElement("div");
  stage.style.cssText = "position: relative; width: 900px; height: 500px";
  document.body.append(stage);
});

afterEach(() => stage.remove());

const card = page.getByRole("region", { name: "Units and rounding" });
const use = page.getByRole("button", { name: "Use these" });

function openMap(path = "a.deedmap") {
  const map = {
    doc: {} as { units?: unknown } | null,
    path: path as string | null,
    writable: true,
    setUnits(units: unknown) {
      if (map.writable) map.doc = { units };
      return map.writable;
    },
  };
  const { check } = UnitsCard.attach({ deedmap: map, stage, toast });
  const open = (next: string | null) => {
    Object.assign(map, { path: next, doc: next && {} });
    check();
  };
  check();
  return { map, check, open };
}

test("the project's units are asked for, written and made the person's default", async () => {
  const { map, check } = openMap();
  await expect.element(page.getByRole("combobox", { name: "Units" })).toHaveDisplayValue("US survey feet");
  await expect.element(page.getByRole("combobox", { name: "Distances" })).toHaveDisplayValue("To 0.01");
  await page.getByRole("combobox", { name: "Units" }).selectOptions("Meters");
  await page.getByRole("combobox", { name: "Distances" }).selectOptions("To 0.001");
  await page.getByLabelText("Save as my default for new projects").click();
  check(); // half-made choices survive a check of the same map
  await use.click();
  expect(map.doc).toEqual({ units: { linear: "m", decimals: 3, bearing: "second", stated: false } });
  expect(CorvaneUnits.userDefault()).toEqual({ linear: "m", decimals: 3, bearing: "second" });
  expect(toast).toHaveBeenCalledWith(
    "Units: Meters, distances to 0.001, bearings to the nearest second. Saved as your default.",
  );
  check();
  await expect.element(card).not.toBeInTheDocument();
});

test("a map that can't be changed keeps the card and says so", async () => {
  const { map, check } = openMap();
  map.writable = false;
  await use.click();
  expect(toast).toHaveBeenCalledWith("This map can't be changed (View mode, or a read-only file).", true);
  await expect.element(card).toBeVisible();
  check();
  await expect.element(card).not.toBeInTheDocument();
});

test("Decide later holds until another map has been open", async () => {
  const { open } = openMap("a");
  await page.getByRole("button", { name: "Decide later" }).click();
  for (const path of ["a", null, "a"]) {
    open(path);
    await expect.element(card).not.toBeInTheDocument();
  }
  open("b");
  await expect.element(card).toBeVisible();
  open("a");
  await expect.element(card).toBeVisible();
});

test("the card stays within the stage, below the timeline, and at the bottom of a narrow map", async () => {
  openMap();
  stage.classList.add("tl-on");
  stage.style.height = "300px";
  const box = () => card.element().getBoundingClientRect();
  const frame = stage.getBoundingClientRect();
  expect(box().top - frame.top).toBeGreaterThan(44);
  expect(box().bottom).toBeLessThan(frame.bottom);
  expect(use.element().getBoundingClientRect().bottom).toBeLessThan(box().bottom);
  stage.style.cssText += "width: 600px; height: 500px";
  expect(box().height).toBeLessThanOrEqual(300);
  expect(stage.getBoundingClientRect().bottom - box().bottom).toBeLessThan(20);
});
