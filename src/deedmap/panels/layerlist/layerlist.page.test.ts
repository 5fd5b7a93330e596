/*
 * Drives the whole map in a real browser, with a made-up store behind it, and checks what someone
 * using the layer list sees and where the focus goes. Nearly all tests start from `opened`, which
 * shows a map of the given layers; the last one opens none. Focus is compared by its spoken label,
 * because a rebuild replaces the element itself. Where the list restores focus in a timeout,
 * `turn` has to be awaited first.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import "../../../page/styles/index.css";
import { create } from "../../deedmap";
import { madeUpStore } from "../../made-up-store.fixture";
import type { MapLayer } from "../../types";

beforeEach(() => localStorage.clear());
afterEach(() => {
  // One test fakes the timers, and the tests after it would hang on them.
  vi.useRealTimers();
  document.body.replaceChildren();
});

const basemap = (id: string): MapLayer => ({ id, name: id, type: "tiles", visible: true, locked: true });
/**
 * Locked and placed, so it counts as positioned; tests of unplaced layers override `locked`.
 */
const image = (id: string): MapLayer => ({ ...basemap(id), type: "raster", placement: { e: 0, n: 0 } });

async function opened(...layers: MapLayer[]) {
  const store = madeUpStore({ "a.deedmap": { layers } });
  const root = document.body.appendChild(document.createElement("div"));
  root.style.height = "600px";
  const map = create(root, store.deps);
  await map.open("a.deedmap");
  return { map, root, ...store };
}

const names = () => [...document.querySelectorAll(".dm-layer-title")].map(({ textContent }) => textContent);
/**
 * Controls without an `aria-label`, such as the menu's "Remove", are told by their text.
 */
const focused = () => {
  const element = document.activeElement!;
  return element.getAttribute("aria-label") ?? element.textContent;
};
const more = (name: string) => page.getByRole("button", { name: `More for ${name}` });
const press = (keys: string) => userEvent.keyboard(keys);
/**
 * Queued after the list's own timeout of the same length, so the focus has been restored when this
 * resolves.
 */
const turn = () => new Promise((resolve) => setTimeout(resolve));

test("a layer hidden in View mode leaves the tray", async () => {
  const { map } = await opened({ ...image("sheet"), locked: false });
  const tray = page.getByText("Unplaced · position unknown");
  await expect.element(tray).toBeVisible();
  map.setEditable(false);
  // The pattern leaves the verb open, as the label begins with "Hide" or "Show" depending on the
  // state.
  await page.getByRole("checkbox", { name: /sheet/ }).click({ force: true });
  await expect.element(tray).not.toBeInTheDocument();
});

test("what isn't loaded can't be positioned yet, wherever it is offered", async () => {
  await opened({ ...image("sheet"), locked: false });
  const offers = page.getByRole("button", { name: "Position sheet" }).elements();
  // One of the two is the open lock in the layer's row, and it must be as disabled as the other.
  expect(offers.map((offer) => (offer as HTMLButtonElement).disabled)).toEqual([true, true]);
});

test("the layer on top comes first", async () => {
  await opened(basemap("streets"), image("sheet"), basemap("relief"));
  expect(names()).toEqual(["relief", "sheet", "streets"]);
  // Only the image can be moved; the two basemaps have a gap where the lock would be.
  expect(document.querySelectorAll(".dm-lock")).toHaveLength(1);
});

test("the arrow keys open a layer's menu and go round in it", async () => {
  await opened(basemap("streets"), image("sheet"));
  more("streets").element().focus();
  // ArrowUp opens the menu at its last item, so the next ArrowDown goes round to the first.
  await press("{ArrowUp}");
  expect(focused()).toBe("Remove");
  await press("{ArrowDown}");
  expect(focused()).toBe("Opacity");
  await press("{ArrowDown}");
  expect(focused()).toBe("Move Up");
  await press("{Escape}");
  expect(focused()).toBe("More for streets");
  expect(document.querySelector(".dm-layer-menu")).toBeNull();
});

test("in View greyed entries are found by the keys and do nothing", async () => {
  const { map, puts } = await opened(basemap("streets"), image("sheet"));
  map.setEditable(false);
  more("streets").element().focus();
  // Up opens at "Remove" and Down goes round to the first item. That was the opacity slider while
  // editing; in View the keys pass over it.
  await press("{ArrowUp}{ArrowDown}");
  expect(focused()).toBe("Move Up");
  await press("{Enter}");
  expect(names()).toEqual(["sheet", "streets"]);
  await press("{Escape}");
  // Hiding a layer still works in View, but only on screen: the map isn't marked as changed and
  // nothing is written.
  await page.getByRole("checkbox", { name: "Hide sheet" }).click({ force: true });
  expect(map.doc!.layers[1]!.visible).toBe(false);
  expect([map.dirty, puts]).toEqual([false, []]);
});

test("an open menu and its focus outlive a save", async () => {
  const { map } = await opened(basemap("streets"), image("sheet"));
  more("sheet").element().focus();
  // The first press opens the menu on "Opacity", the next two go past "Move Up" to "Move Down".
  await press("{ArrowDown}{ArrowDown}{ArrowDown}");
  expect(focused()).toBe("Move Down");
  map.updateLayer("sheet", { name: "Sheet 4" });
  // Checked without waiting: the open menu keeps its focus during the rebuild and doesn't get it
  // back from a timeout.
  expect(focused()).toBe("Move Down");
  expect(page.getByRole("dialog", { name: "Sheet 4" }).elements()).toHaveLength(1);
  await expect.element(more("Sheet 4")).toHaveAttribute("aria-expanded", "true");
});

test("whoever is on an eye stays there through a save", async () => {
  await opened(basemap("streets"), image("sheet"));
  page.getByRole("checkbox", { name: "Hide sheet" }).element().focus();
  await press(" ");
  // The checkbox that was pressed is gone by now, and its successor gets the focus in a timeout.
  await turn();
  expect(focused()).toBe("Show sheet");
});

test("a layer goes at the second press, and the next one's ⋯ has the focus", async () => {
  const { map } = await opened(basemap("streets"), image("sheet"));
  // The bottom layer goes first, so the focus passes to the one left. After the second there is no
  // row, and the canvas takes it.
  for (const next of ["More for sheet", document.querySelector("canvas")!.getAttribute("aria-label")]) {
    const [last] = names().slice(-1);
    await more(last!).click();
    await page.getByRole("menuitem", { name: "Remove" }).dblClick(); // the second click hasn't read the question
    await page.getByRole("menuitem", { name: "Remove?" }).click();
    await turn();
    expect(focused()).toBe(next);
  }
  expect(map.doc!.layers).toEqual([]);
  await expect.element(page.getByText("No layers yet. Use Add layer, drop files here, or ask Merro.")).toBeVisible();
});

test("a second press that doesn't come in 4 seconds is not waited for", async () => {
  const { root } = await opened(image("sheet"));
  await more("sheet").click();
  // Faked only once the menu is open, because opening the page and clicking through locators need
  // real time.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  // Looked up at each call, as pressing it or running out of time may remake the item.
  const remove = () => root.querySelector<HTMLElement>("[role=menuitem]:last-child")!;
  remove().click();
  // The two steps stand on either side of the limit, at 3.9 and 4.1 seconds.
  vi.advanceTimersByTime(3900);
  expect(remove().textContent).toBe("Remove?");
  vi.advanceTimersByTime(200);
  expect(remove().textContent).toBe("Remove");
});

test("a lock asks before it forgets a position, and Keep gives the focus back to it", async () => {
  const { map } = await opened(image("sheet"));
  await page.getByRole("button", { name: "Unlock sheet" }).click();
  await page.getByRole("button", { name: "Keep" }).click();
  await turn();
  expect(focused()).toBe("Unlock sheet");
  expect(map.doc!.layers[0]).toMatchObject({ locked: true, placement: { e: 0, n: 0 } });
});

test("with no map open, the newest maps are offered", async () => {
  const { deps } = madeUpStore({});
  const maps = Array.from({ length: 8 }, (_, i) => ({ path: `${i}`, title: `Map ${i}`, layers: i, modified: 1e12 }));
  deps.apiJSON.mockResolvedValue({ maps });
  create(document.body.appendChild(document.createElement("div")), deps);
  // The title and the count follow each other without a space in the text: "Map 1" and "1 layer"
  // read as "Map 11 layer".
  await expect.element(page.getByRole("button", { name: "Map 1" })).toHaveTextContent(/^Map 11 layer · /);
  expect(document.querySelectorAll("[data-dm-open]")).toHaveLength(6);
});
