import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import "../page/styles/index.css";
import { drawing } from "../geometry/descdraw/drawing-notation";
import { create } from "./deedmap";
import { madeUpStore, squareLot } from "./made-up-store.fixture";

beforeEach(() => localStorage.clear());
afterEach(() => document.body.replaceChildren());

const deed = { id: "deed", type: "descdraw", src: "deed.descdraw", visible: true, locked: true };

/** The square lot, and a locked deed drawing 500 feet east of it. */
async function opened() {
  const url = URL.createObjectURL(new Blob([JSON.stringify(drawing(["A>B N 10 E, 300", "B>C S 80 E, 200"]))]));
  const store = madeUpStore(
    { "a.deedmap": { layers: [squareLot(), { ...deed, placement: { e: 500, n: 0, rotation: 0, later: 1 } }] } },
    { deed: { path: "deed.descdraw", name: "deed.descdraw", url } },
  );
  const root = document.body.appendChild(document.createElement("div"));
  root.style.height = "600px";
  const ready = new Promise((resolve) => Object.assign(store.deps, { onLayerReady: resolve }));
  const map = create(root, store.deps);
  map.setShown(true);
  await map.open("a.deedmap", { view: { e: 200, n: 50, k: 1 } });
  await ready;
  const canvas = root.querySelector("canvas")!;

  async function click(e: number, n: number): Promise<void> {
    await new Promise(requestAnimationFrame);
    await new Promise(requestAnimationFrame);
    const [x, y] = map.toScreen(e, n);
    await userEvent.click(canvas, { position: { x, y } });
  }
  const press = (name: string) => userEvent.click(root.querySelector(`[data-dm="${name}"]`)!);
  return { ...store, map, root, canvas, click, press };
}

test("Escape cancels one thing at a time, innermost first, and then is the workspace's", async () => {
  const { map, root, canvas, press } = await opened();
  await press("unlock");
  await press("unlock-yes");
  const reached = vi.fn();
  document.body.addEventListener("keydown", reached);

  const pick = map.pickPoint();
  canvas.focus();
  await userEvent.keyboard("{Escape}");
  expect(await pick).toBeNull();
  const bar = root.querySelector<HTMLElement>(".dm-placebar")!;
  expect(bar.hidden).toBe(false);
  await userEvent.keyboard("{Escape}");
  expect(bar.hidden).toBe(true);
  await userEvent.keyboard("{Escape}"); // the layer was selected too
  expect(reached).not.toHaveBeenCalled();
  await userEvent.keyboard("{Escape}");
  expect(reached).toHaveBeenCalledTimes(1);
  document.body.removeEventListener("keydown", reached);
});

test("a click on a monument opens its card, one on the open map closes it", async () => {
  const { map, click } = await opened();
  await click(100, 100);
  expect(map.lotCard).toMatchObject({ kind: "monument", id: "m3" });
  await click(250, -100);
  expect(map.lotCard).toBeNull();
});

test("a layer unlocked when Edit is left is back, locked, in the file too", async () => {
  const { map, maps, press } = await opened();
  await press("unlock");
  await press("unlock-yes");
  map.setEditable(false);
  await expect.poll(() => map.unsaved).toBe(false);
  expect(maps.get("a.deedmap")!.doc.layers![1]).toMatchObject({
    locked: true,
    placement: { e: 500, n: 0, later: 1 },
  });
});

test.each([
  [404, "a.deedmap", null],
  [404, "b.deedmap", null],
  [503, "a.deedmap", "a.deedmap"],
  [503, "b.deedmap", "b.deedmap"],
])("a tab's map that can't be reopened (%i), %s opened last: the next start has %s", async (status, last, left) => {
  sessionStorage.setItem("corvane.dm.last", '"a.deedmap"');
  localStorage.setItem("corvane.dm.last", JSON.stringify(last));
  const { deps } = madeUpStore({});
  deps.apiJSON.mockRejectedValue(Object.assign(new Error("no"), { status }));
  await create(document.body.appendChild(document.createElement("div")), deps).setShown(true);
  expect(JSON.parse(localStorage.getItem("corvane.dm.last")!)).toBe(left);
  const asked = deps.apiJSON.mock.calls.map(([route]) => route).findLast((route) => route.startsWith("deedmap?"));
  expect(asked).toContain(status === 404 ? last : "a.deedmap");
  expect(deps.toast).toHaveBeenCalledOnce();
});
