import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { UNREACHABLE } from "../../base";
import { CorvaneProject, LocalApi, textOfJSON } from "../../store";
import { create } from "../deedmap";
import { loadLotEditor } from "../lot-editor";
import { madeUpStore, squareLot, until } from "../made-up-store.fixture";
import type { Feet } from "../types";

beforeEach(() => {
  localStorage.clear();
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  document.body.replaceChildren();
});

async function opened(docs: Parameters<typeof madeUpStore>[0] = { "a.deedmap": { layers: [squareLot()] } }) {
  const store = madeUpStore(docs);
  const root = document.body.appendChild(document.createElement("div"));
  const map = create(root, store.deps);
  await map.open(Object.keys(docs)[0]);
  map.setShown(true);
  return { ...store, map, status: () => root.querySelector('[role="status"]')!.textContent };
}

const rename = (map: ReturnType<typeof create>, name: string) => map.updateLayer("lots", { name });
const tick = (ms: number) => vi.advanceTimersByTimeAsync(ms);

describe("a change", () => {
  test("is saved with all that this version doesn't know", async () => {
    const { map, puts, status } = await opened({
      "a.deedmap": { later: 1, units: { linear: "ft", later: 2 }, layers: [squareLot({ type: "hologram", later: 3 })] },
    });
    map.setUnits({ linear: "m" });
    await tick(0);
    expect(puts[0]).toMatchObject({
      base_mtime: 1,
      doc: { later: 1, units: { linear: "m", later: 2 }, layers: [{ type: "hologram", later: 3 }] },
    });
    expect([status(), map.unsaved]).toEqual(["Saved", false]);
  });

  test("made while a save is under way is sent 3 seconds after it", async () => {
    const { map, deps, puts } = await opened();
    const answer = deps.api.getMockImplementation()!;
    deps.api.mockImplementationOnce(async (...request) => {
      await new Promise((resolve) => setTimeout(resolve, 1000));
      return answer(...request);
    });
    rename(map, "one");
    await tick(0);
    rename(map, "two");
    await tick(1000);
    await tick(2999);
    expect(puts.map(({ doc }) => doc.layers[0]!.name)).toEqual(["one"]);
    await tick(1);
    expect(puts.map(({ doc }) => doc.layers[0]!.name)).toEqual(["one", "two"]);
  });

  test("goes again on top of the project's newer versions, three times at most", async () => {
    const { map, deps, puts, refusals, write, toasts } = await opened();
    let version = 4;
    Object.assign(deps, { basedOn: () => version });
    deps.onVersion.mockImplementation((_: string, head: number) => void (version = head ?? version));
    const behind = (head: number) => ({ error: "Behind.", reason: "behind", mtime: 1, head });

    refusals.push(behind(5), behind(6));
    rename(map, "one");
    await tick(0);
    expect(puts.map((put) => put.based_on)).toEqual([4, 5, 6]);
    expect(toasts).toEqual([]);

    write("a.deedmap", { layers: [squareLot({ name: "theirs" })] });
    refusals.push(...[7, 8, 9, 10].map((head) => ({ ...behind(head), mtime: 2 })));
    rename(map, "two");
    await tick(0);
    expect(puts.slice(3).map((put) => put.based_on)).toEqual([6, 7, 8, undefined]);
    expect(toasts).toEqual([
      "Merro (or another window) changed layer theirs (yours said “two”) while you were editing. Showing the latest version.",
    ]);
  });

  test("that meets somebody else's of another layer is saved with it", async () => {
    const { map, maps, write, refusals, toasts, status } = await opened();
    write("a.deedmap", { layers: [squareLot({ id: "theirs" }), squareLot()] });
    const changed = { error: "The map changed since you opened it.", mtime: 2 };
    refusals.push(changed, changed); // they save again while the two are put together
    rename(map, "mine");
    await tick(0);
    const names = [["theirs"], ["lots", "mine"]].map(([id, name]) =>
      expect.objectContaining(name ? { id, name } : { id }),
    );
    for (const doc of [map.doc!, maps.get("a.deedmap")!.doc]) expect(doc.layers).toEqual(names);
    expect([map.unsaved, toasts, status()]).toEqual([false, [], "Updated"]);
  });

  test("that meets somebody else's of the same thing gives way to it, and the rest of it is saved", async () => {
    const { map, maps, write, toasts } = await opened();
    await loadLotEditor();
    map.lotEditor!.setOn(true);
    write("a.deedmap", { title: "Theirs", layers: [squareLot({ name: "theirs" }), squareLot({ id: "roads" })] });
    map.updateLayer("lots", { name: "mine", opacity: 0.5 });
    await tick(0);
    const layers = [
      expect.objectContaining({ name: "theirs", opacity: 0.5 }),
      expect.objectContaining({ id: "roads" }),
    ];
    for (const doc of [map.doc, maps.get("a.deedmap")!.doc]) expect(doc).toMatchObject({ title: "Theirs", layers });
    expect([map.unsaved, map.lotEditor!.on, toasts.length]).toEqual([false, true, 1]);
  });

  test("that deletes a monument to which somebody else drew just then is taken back, and that is said", async () => {
    const { map, write, toasts } = await opened();
    await loadLotEditor();
    map.lotEditor!.select("monument", "m3");
    map.lotEditor!.key(new KeyboardEvent("keydown", { key: "Delete" }));
    await tick(600);
    expect(map.doc!.layers[0]!.monuments).toHaveLength(3);
    write("a.deedmap", { layers: [squareLot({ lots: [] })] });
    await tick(5000);
    expect([map.doc!.layers[0]!.monuments!.length, toasts.at(-1)]).toEqual([
      4,
      expect.stringMatching(/monument m3\.$/),
    ]);
  });

  test("that gives a shape the lot that somebody else just gave another one is taken back, and that is said", async () => {
    const lotsOf = (...lines: string[]) =>
      squareLot({ lots: lines.map((line, at) => ({ line, corners: ["m1", "m3", at ? "m4" : "m2"] })) });
    const { map, maps, write, toasts } = await opened({ "a.deedmap": { layers: [lotsOf("lot1", "lot2")] } });
    write("a.deedmap", { layers: [lotsOf("lot1", "L2")] });
    map.updateLayer("lots", { lots: lotsOf("L2", "lot2").lots });
    await tick(0);
    expect([maps.get("a.deedmap")!.doc.layers, toasts]).toEqual([
      [lotsOf("lot3", "L2")],
      [expect.stringContaining("changed lot L2")],
    ]);
  });

  test("that sets a monument after another was deleted gives it a number of its own: somebody may be drawing to the other", async () => {
    const { map } = await opened();
    await loadLotEditor();
    const press = (key: string) => map.lotEditor!.key(new KeyboardEvent("keydown", { key }));
    map.lotEditor!.select("monument", "m4");
    press("Delete");
    await tick(600);
    press("m");
    press("Enter"); // in the middle of the view
    await tick(600);
    press("Delete");
    press("Enter");
    expect(map.doc!.layers[0]!.monuments!.map(({ id }) => id)).toEqual(["m1", "m2", "m3", "m6"]);
  });

  test("that had waited for the store is handed over where nobody can tell it from somebody else's", async () => {
    const twice = { layers: [squareLot(), squareLot()] };
    const { map, deps, refusals, write, toasts } = await opened({ "a.deedmap": twice });
    const onOvertaken = vi.fn();
    Object.assign(deps, { onOvertaken });
    refusals.push(new Error("No network."));
    rename(map, "mine");
    await tick(0);
    write("a.deedmap", { title: "Theirs", layers: [] });
    await tick(3000);
    expect([map.doc!.title, map.unsaved, toasts.length]).toEqual(["Theirs", false, 1]);
    const doc = { layers: [expect.objectContaining({ name: "mine" }), squareLot()] };
    expect(onOvertaken).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ path: "a.deedmap", base: 1, doc }));
  });

  test("whose answer was lost on the way is no conflict with the next one", async () => {
    const { map, deps, maps, toasts } = await opened();
    const answer = deps.api.getMockImplementation()!;
    deps.api.mockImplementationOnce(async (...request) => {
      await answer(...request);
      throw new Error("No network.");
    });
    rename(map, "one");
    await tick(0);
    rename(map, "two");
    await tick(3000);
    expect(maps.get("a.deedmap")!.doc.layers![0]!.name).toBe("two");
    expect([map.doc!.layers[0]!.name, toasts]).toEqual(["two", ["Could not save the map: No network."]]);
  });

  test("whose answer was lost stands in nobody's way when others change another layer", async () => {
    const { map, deps, maps, write, toasts } = await opened();
    const answer = deps.api.getMockImplementation()!;
    deps.api.mockImplementationOnce(async (...request) => {
      await answer(...request);
      throw new Error("No network.");
    });
    rename(map, "one");
    await tick(0);
    const theirs = squareLot({ id: "theirs" });
    write("a.deedmap", { layers: [...maps.get("a.deedmap")!.doc.layers!, theirs] });
    rename(map, "two");
    await tick(3000);
    const layersOf = () => maps.get("a.deedmap")!.doc.layers!.map(({ id, name }) => name ?? id);
    expect([layersOf(), map.doc!.layers.length]).toEqual([["two", "theirs"], 2]);

    deps.api.mockImplementationOnce(async (...request) => {
      await answer(...request);
      rename(map, "four");
      return answer(...request); // the browser sent it again by itself
    });
    rename(map, "three");
    await tick(0);
    expect([layersOf(), toasts]).toEqual([["four", "theirs"], ["Could not save the map: No network."]]);
  });

  test("whose answer was lost is known for ours, though somebody else moved what was new in it", async () => {
    const { map, deps, maps, write, toasts } = await opened();
    const [save, read] = [deps.api.getMockImplementation()!, deps.apiJSON.getMockImplementation()!];
    const versions: object[] = [];
    Object.assign(deps, { basedOn: () => 1 });
    deps.apiJSON.mockImplementation(async (request) =>
      request.startsWith("versions?") ? { versions } : read(request),
    );
    deps.api.mockImplementationOnce(async (...request) => {
      await save(...request);
      const text = new TextEncoder().encode(textOfJSON(maps.get("a.deedmap")!.doc));
      versions.push({ n: 2, files: { map: { sha: await CorvaneProject.sha256(text) } } });
      throw new Error("No network.");
    });
    const { monuments = [] } = squareLot();
    map.updateLayer("lots", { monuments: [...monuments, { id: "m5", at: [200, 0] }] });
    await until(() => expect(toasts).toHaveLength(1));
    const moved = [...monuments, { id: "m5", at: [300, 0] as Feet }];
    write("a.deedmap", { layers: [squareLot({ monuments: moved })] });
    await until(() => expect(map.unsaved).toBe(false));
    expect(maps.get("a.deedmap")!.doc.layers![0]!.monuments).toEqual(moved);
  });

  test("that couldn't be saved is said no longer than that is so", async () => {
    const { map, deps, refusals } = await opened();
    const line = document.body.appendChild(document.createElement("p"));
    deps.toast.mockReturnValueOnce(line as never);
    refusals.push(new Error("No network."));
    rename(map, "one");
    await tick(0);
    expect([map.unsaved, line.isConnected]).toEqual([true, true]);
    await tick(3000);
    expect([map.unsaved, line.isConnected]).toEqual([false, false]);
  });

  test("that gives way leaves the map where somebody looks by then", async () => {
    const { map, deps, write } = await opened();
    const { k } = map.view;
    const read = deps.apiJSON.getMockImplementation()!;
    deps.apiJSON.mockImplementation(async (request) => {
      document.querySelector("canvas")!.dispatchEvent(new WheelEvent("wheel", { deltaY: -1000 }));
      return read(request);
    });
    write("a.deedmap", { title: "Theirs", layers: [] });
    rename(map, "mine");
    await tick(0);
    const reads = 2; // what others did is looked at first
    expect([map.doc!.title, map.view.k]).toEqual(["Theirs", expect.closeTo(k * Math.exp(1.5 * reads))]);
  });

  test("that the store refuses for good is told in the store's words, not as a conflict", async () => {
    const { map, refusals, toasts } = await opened();
    refusals.push({ error: "This map was made by a newer version of Corvane." });
    rename(map, "mine");
    await tick(0);
    expect(toasts).toEqual(["This map was made by a newer version of Corvane."]);
    expect(map.doc!.layers[0]!.name).toBeUndefined();
  });

  test("that fails is tried again; where it can't ever succeed, the user hears it once", async () => {
    const { map, refusals, puts, toasts, status } = await opened();
    refusals.push(new Error("No network."));
    rename(map, "one");
    await tick(0);
    expect([status(), map.unsaved]).toEqual(["Not saved", true]);
    await tick(3000);
    expect([puts.length, map.unsaved]).toEqual([2, false]);

    vi.spyOn(LocalApi, "readOnly", "get").mockReturnValue("Opened read only.");
    refusals.push(new Error("Opened read only."), new Error("Opened read only."));
    rename(map, "two");
    await tick(10_000);
    rename(map, "three");
    await tick(10_000);
    expect([puts.length, map.unsaved]).toEqual([4, true]);
    expect(toasts).toEqual(["Could not save the map: No network.", "Could not save the map: Opened read only."]);
  });
});

describe("opening", () => {
  test("the map chosen last wins, however slow the answers are", async () => {
    const { map, deps } = await opened({ "a.deedmap": {}, "b.deedmap": {}, "c.deedmap": {} });
    const answer = deps.apiJSON.getMockImplementation()!;
    deps.apiJSON.mockImplementationOnce(async (request) => {
      await new Promise((resolve) => setTimeout(resolve, 500));
      return answer(request);
    });
    const slow = map.open("b.deedmap");
    await tick(0);
    const fast = map.open("c.deedmap");
    await tick(1000);
    expect([await slow, await fast, map.path]).toEqual([false, true, "c.deedmap"]);
  });

  test("a change made while the map is read again is kept", async () => {
    const { map, deps, maps } = await opened();
    const answer = deps.apiJSON.getMockImplementation()!;
    deps.apiJSON.mockImplementationOnce(async (request) => {
      const read = await answer(request);
      rename(map, "mine");
      return read;
    });
    await map.refresh();
    expect(map.doc!.layers[0]!.name).toBe("mine");
    expect(maps.get("a.deedmap")!.doc.layers![0]!.name).toBe("mine");
  });

  test("what is changed while the last change is saved is saved too, and nobody reads that it wasn't", async () => {
    const { map, deps, maps, toasts } = await opened();
    const answer = deps.api.getMockImplementation()!;
    deps.api.mockImplementationOnce((...request) => {
      rename(map, "two");
      return answer(...request);
    });
    rename(map, "one");
    await map.open("a.deedmap");
    expect([map.doc!.layers[0]!.name, maps.get("a.deedmap")!.doc.layers![0]!.name, toasts]).toEqual(["two", "two", []]);
  });

  test("a map whose change can't be saved can be left, and hands it over", async () => {
    const { map, deps, refusals, toasts } = await opened({ "a.deedmap": { layers: [squareLot()] }, "b.deedmap": {} });
    const onOvertaken = vi.fn();
    Object.assign(deps, { onOvertaken });
    refusals.push(new Error("Full."), new Error("Full."));
    rename(map, "mine");
    await tick(0);
    await map.open("b.deedmap");
    expect(map.path).toBe("b.deedmap");
    expect(toasts.at(-1)).toBe("The last change to a.deedmap was not saved.");
    const doc = { layers: [expect.objectContaining({ name: "mine" })] };
    expect(onOvertaken).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ path: "a.deedmap", base: 1, doc }));
  });

  test("another map opens after 8 seconds where a save hangs", async () => {
    const { map, deps } = await opened({ "a.deedmap": { layers: [squareLot()] }, "b.deedmap": {} });
    deps.api.mockReturnValue(new Promise(() => {}));
    rename(map, "mine");
    await tick(0);
    void map.open("b.deedmap");
    await tick(7900);
    expect(map.path).toBe("a.deedmap");
    await tick(200);
    expect(map.path).toBe("b.deedmap");
  });

  test("what another window wrote shows within 5 seconds, but never over an unsaved change", async () => {
    const { map, write, refusals, status } = await opened();
    write("a.deedmap", { layers: [squareLot({ name: "theirs" })] });
    await tick(5000);
    expect([map.doc!.layers[0]!.name, status()]).toEqual(["theirs", "Updated"]);

    refusals.push(...Array.from({ length: 9 }, () => new Error("No network.")));
    rename(map, "mine");
    await tick(0);
    write("a.deedmap", { layers: [] });
    await tick(11_000);
    expect(map.doc!.layers[0]!.name).toBe("mine");
  });

  test("whoever draws lots goes on drawing when another window wrote the map", async () => {
    await loadLotEditor();
    const { map, write } = await opened();
    map.lotEditor!.setOn(true);
    map.lotEditor!.setTool("traverse");
    write("a.deedmap", { layers: [squareLot({ name: "theirs" })] });
    await tick(5000);
    const { on, tool } = map.lotEditor!;
    expect([map.doc!.layers[0]!.name, on, tool]).toEqual(["theirs", true, "traverse"]);
  });

  test("what is damaged in a map is passed over, and the rest is there", async () => {
    const lots = squareLot({ lots: [null, { line: "L1", corners: ["a", "b", "c", "d"] }] as never });
    const { map, toasts } = await opened({ "a.deedmap": { layers: [null as never, { type: "lots" } as never, lots] } });
    expect([map.path, map.doc!.layers.length, toasts]).toEqual(["a.deedmap", 2, []]);
  });

  test("a map that can't be read leaves the open one", async () => {
    const { map, toasts } = await opened();
    expect(await map.open("gone.deedmap")).toBe(false);
    expect([map.path, toasts]).toEqual(["a.deedmap", ["Could not open the map: That DeedMap file does not exist."]]);
  });

  test("with the server away, only the save that is tried again promises so", async () => {
    const { map, deps, refusals, toasts } = await opened();
    refusals.push(new Error(UNREACHABLE));
    rename(map, "mine");
    await tick(3000);
    deps.apiJSON.mockRejectedValueOnce(new Error(UNREACHABLE));
    await map.open("b.deedmap");
    expect(toasts).toEqual([
      expect.stringMatching(/^Could not save the map.*keeps trying\.$/),
      expect.stringMatching(/^Could not open the map.*Check your connection\.$/),
    ]);
    expect(map.unsaved).toBe(false);
  });
});

describe("View mode", () => {
  test("can't change the map, and keeps its choice of layers out of the file", async () => {
    const { map, puts, refusals } = await opened();
    refusals.push(new Error("No network."));
    rename(map, "in Edit");
    map.setEditable(false); // saves what Edit left
    await tick(0);
    map.doc!.layers[0]!.visible = false;
    expect(rename(map, "in View")).toBe(false);
    await tick(3000);
    expect(puts.map(({ doc }) => doc.layers[0])).toMatchObject([
      { name: "in Edit", visible: true },
      { name: "in Edit", visible: true },
    ]);
    map.setEditable(true);
    expect(map.doc!.layers[0]!.visible).toBe(true);
  });

  test("gives back the layers of a map that was opened in it, as the file has them now", async () => {
    const { map, write } = await opened({ "a.deedmap": {}, "b.deedmap": { layers: [squareLot()] } });
    map.setEditable(false);
    await map.open("b.deedmap");
    write("b.deedmap", { layers: [squareLot({ visible: false }), squareLot({ id: "more" })] });
    await tick(5000);
    map.doc!.layers[1]!.visible = false;
    map.setEditable(true);
    expect(map.doc!.layers.map(({ visible }) => visible)).toEqual([false, true]);
  });
});
