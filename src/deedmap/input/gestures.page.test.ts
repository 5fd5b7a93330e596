import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import "../../page/styles/index.css";
import { create } from "../deedmap";
import { madeUpStore, squareLot } from "../made-up-store.fixture";

beforeEach(() => localStorage.clear());
afterEach(() => document.body.replaceChildren());

async function opened({ view = { e: 0, n: 0, k: 1 } } = {}) {
  const store = madeUpStore({ "a.deedmap": { layers: [squareLot()] } });
  const root = document.body.appendChild(document.createElement("div"));
  root.style.height = "600px";
  const map = create(root, store.deps);
  await map.open("a.deedmap", { view });
  const canvas = root.querySelector("canvas")!;

  function pointer(type: string, [x, y]: number[], pointerId = 1): void {
    const { left, top } = canvas.getBoundingClientRect();
    const at = { clientX: left + x!, clientY: top + y!, pointerId, bubbles: true, cancelable: true };
    canvas.dispatchEvent(new PointerEvent(`pointer${type}`, at));
  }
  const drag = (from: number[], to: number[]) => {
    pointer("down", from);
    pointer("move", to);
    pointer("up", to);
  };
  const key = (name: string, more: KeyboardEventInit = {}) =>
    canvas.dispatchEvent(new KeyboardEvent("keydown", { key: name, bubbles: true, cancelable: true, ...more }));
  const wheel = (deltaY: number, deltaMode = 0) => {
    const { left, top } = canvas.getBoundingClientRect();
    const at = { clientX: left + 100, clientY: top + 100, cancelable: true };
    canvas.dispatchEvent(new WheelEvent("wheel", { ...at, deltaY, deltaMode }));
  };
  return { map, root, canvas, pointer, drag, key, wheel, ...store };
}

const frame = () => new Promise(requestAnimationFrame);

test("a press that moves 4 pixels is a click, 5 pan the map", async () => {
  const { map, drag } = await opened();
  drag([400, 250], [404, 250]);
  expect(map.view).toEqual({ e: 0, n: 0, k: 1 });
  drag([400, 250], [400, 255]);
  expect(map.view).toEqual({ e: 0, n: 5, k: 1 });
});

test.each([
  { delta: 100, mode: 0, k: 0.8607 },
  { delta: -100, mode: 0, k: 1.1618 },
  { delta: 3, mode: 1, k: 0.9305 },
])("a wheel step of $delta zooms to $k, about the pointer", async ({ delta, mode, k }) => {
  const { map, wheel } = await opened();
  const under = map.toMap(100, 100);
  wheel(delta, mode);
  expect(map.view.k).toBeCloseTo(k, 4);
  expect(map.toMap(100, 100)).toEqual(under.map((ft) => expect.closeTo(ft, 9)));
});

test("a pinch keeps the middle it began with, and ends when both fingers are up", async () => {
  const { map, pointer } = await opened();
  const under = map.toMap(300, 200);
  pointer("down", [250, 200], 1);
  pointer("down", [350, 200], 2);
  pointer("move", [450, 260], 2);
  expect(map.view.k).toBeCloseTo(Math.hypot(200, 60) / 100, 9);
  expect(map.toMap(300, 200)).toEqual(under.map((ft) => expect.closeTo(ft, 9)));
  const { view } = map;
  pointer("up", [450, 260], 2);
  pointer("move", [100, 100], 1);
  expect(map.view).toEqual(view);
});

describe("picking a point", () => {
  test("the next click that doesn't drag gives it, and a second pick ends the first", async () => {
    const { map, drag } = await opened();
    const first = map.pickPoint();
    const second = map.pickPoint({ snap: true });
    expect(await first).toBeNull();
    drag([100, 100], [200, 100]);
    expect(map.picking).toBe(true);
    const [e, n] = map.toMap(300, 150);
    drag([300, 150], [300, 150]);
    expect(await second).toEqual({ e, n, snapped: null });
  });

  test("Escape cancels it, and the next one is the workspace's", async () => {
    const { map, key } = await opened();
    const pick = map.pickPoint();
    expect(key("Escape")).toBe(false);
    expect(await pick).toBeNull();
    expect(key("Escape")).toBe(true);
  });
});

test("the arrow keys move the view 60 pixels, with or without Shift", async () => {
  const { map, key } = await opened({ view: { e: 0, n: 0, k: 2 } });
  key("ArrowLeft");
  key("ArrowUp", { shiftKey: true });
  expect(map.view).toEqual({ e: -30, n: 30, k: 2 });
});

test("many draws paint once, and one asked while painting comes with the next frame", async () => {
  const { map, deps } = await opened();
  await frame();
  await frame();
  const onPaint = vi.fn();
  Object.assign(deps, { onPaint });
  const counted = vi.spyOn(CanvasRenderingContext2D.prototype, "fillRect");
  map.redraw();
  map.redraw();
  await frame();
  expect(counted).toHaveBeenCalledTimes(1);
  counted.mockRestore();
});

test("a map opened out of sight is fitted when it first has room", async () => {
  const store = madeUpStore({ "a.deedmap": { layers: [squareLot()] } });
  const root = document.createElement("div");
  const map = create(root, store.deps);
  await map.open("a.deedmap");
  expect([map.fit(), map.focusLot({ kind: "parcel", ids: ["L1"] }), map.frameLayer("lots")]).toEqual([
    false,
    false,
    false,
  ]);
  expect(map.view).toEqual({ e: 0, n: 0, k: 1 });
  root.style.cssText = "position: fixed; inset: 0";
  document.body.append(root);
  await expect.poll(() => map.view).toMatchObject({ e: 50, n: 50 });
});

test("files are dropped only on a map that can be changed", async () => {
  const { map, root } = await opened();
  const stage = root.querySelector(".dm-stage")!;
  const files = new DataTransfer();
  files.items.add(new File(["x"], "plan.pdf"));
  const drag = (type: string) =>
    stage.dispatchEvent(new DragEvent(type, { dataTransfer: files, bubbles: true, cancelable: true }));
  expect(drag("dragenter")).toBe(false);
  // A project file is opened before the map hears of it.
  document.addEventListener("drop", (event) => event.stopPropagation(), { capture: true, once: true });
  const veil = root.querySelector<HTMLElement>(".dm-drop")!;
  expect(veil.hidden).toBe(false);
  drag("drop");
  await expect.poll(() => veil.hidden).toBe(true);
  map.setEditable(false);
  expect([drag("dragenter"), drag("drop")]).toEqual([true, true]);
});
