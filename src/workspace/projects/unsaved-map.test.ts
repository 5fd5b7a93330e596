import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { marksOf } from "../../deedmap/document/marks";
import { madeUpStore } from "../../deedmap/made-up-store.fixture";
import type { MapDoc } from "../../deedmap/types";
import { Dialogs } from "../../frame";
import { CorvaneUpdateBar } from "../../store";
import { createUnsaved } from "./unsaved-map";

const PATH = "/howe.deedmap";
const TAB = "corvane.unsaved.map";
const CLOSED = `corvane.closing.map:${PATH}`;

/** "lots:2 roads" is a map of two layers, the first one renamed. */
const mapOf = (words: string) =>
  ({ layers: words.split(" ").map((word) => ({ id: word.split(":")[0], name: word.split(":")[1] })) }) as MapDoc;
const namesIn = ({ layers }: Partial<MapDoc>) => layers!.map(({ id, name }) => (name ? `${id}:${name}` : id)).join(" ");

/** A change of "lots roads" as a page keeps it. */
const changeTo = (words: string, waited = false) => ({
  path: PATH,
  base: 1,
  held: marksOf(mapOf("lots roads")),
  sent: [],
  doc: mapOf(words),
  waited,
  since: undefined as number | undefined,
});

let browser: Record<"sessionStorage" | "localStorage", Map<string, string>>;
let isFull: boolean;
let store: ReturnType<typeof madeUpStore>;
let leave: Record<string, (event: object) => void>;
const reload = vi.fn();
const toast = vi.fn();
const ask = vi.spyOn(Dialogs, "choose");

/** A page that shows the map, with a change that isn't stored, or one that is yet to open it. */
function pageWith(change: ReturnType<typeof changeTo> | null = null) {
  const map = {
    path: change && PATH,
    unsaved: !!change,
    dirty: false,
    handOver: () => (map.unsaved ? change : null),
    flushSave: async () => {},
    open: vi.fn(),
  };
  const storage = { server: {}, ...store.deps };
  const ws = { edition: { VIEWER: false }, storage, connection: { level: { old: false } }, toast, map };
  // biome-ignore lint/suspicious/noExplicitAny: only what it uses
  return { ...createUnsaved(ws as any), map };
}

const read = () => store.deps.apiJSON(`deedmap?path=${encodeURIComponent(PATH)}`);

/** The next page opens the map. What is stored then, and what was asked. */
async function opened(path = PATH) {
  const { finishFirst, offer, map } = pageWith();
  await finishFirst(path, read);
  map.path = path;
  await offer(path);
  const asked = ask.mock.calls.map(([{ title }]) => title);
  return [namesIn(store.maps.get(PATH)!.doc), ...asked];
}

const [FIRST, AGAINST] = ["Save Your Last Map Change?", "The Map Changed Since"];

beforeEach(() => {
  vi.clearAllMocks();
  ask.mockReset();
  browser = { sessionStorage: new Map(), localStorage: new Map() };
  leave = {};
  isFull = false;
  store = madeUpStore({ [PATH]: mapOf("lots roads") });
  for (const [name, kept] of Object.entries(browser)) {
    vi.stubGlobal(name, {
      get length() {
        return kept.size;
      },
      key: (at: number) => [...kept.keys()][at],
      getItem: (key: string) => kept.get(key) ?? null,
      setItem(key: string, text: string) {
        if (isFull && text.length > 10) throw new Error("full");
        kept.set(key, text);
      },
      removeItem: (key: string) => kept.delete(key),
    });
  }
  vi.stubGlobal("addEventListener", (name: string, heard: (event: object) => void) => void (leave[name] = heard));
  vi.stubGlobal("location", { reload });
  vi.stubGlobal("navigator", {
    locks: { request: async (_: string, _how: object, hold: (lock: object) => void) => hold({}) },
  });
  vi.stubGlobal("document", Object.assign(new EventTarget(), { hidden: false }));
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test("the page reloads over a map's unsaved change only once the tab has kept it", async () => {
  pageWith(changeTo("lots:mine roads"));
  ask.mockResolvedValue(true);
  isFull = true;
  await CorvaneUpdateBar.reload();
  expect([reload.mock.calls.length, toast.mock.calls[0]?.[1]]).toEqual([0, true]);
  isFull = false;
  await CorvaneUpdateBar.reload();
  leave.beforeunload!({});
  expect(reload).toHaveBeenCalledTimes(1);
  ask.mockClear();
  expect(await opened()).toEqual(["lots:mine roads", FIRST]);
});

test("a reload over a map's unsaved change still asks about what is half typed, and its user may stay", async () => {
  const { map } = pageWith(changeTo("lots:mine roads"));
  Object.assign(map, { lotEditor: { hasUndrawnCalls: true } });
  ask.mockResolvedValue(true);
  await CorvaneUpdateBar.reload();
  ask.mockClear();
  const preventDefault = vi.fn();
  leave.beforeunload!({ preventDefault });
  expect(preventDefault).toHaveBeenCalledTimes(1);
  expect(await opened()).toEqual(["lots:mine roads"]);
});

test.each<[string, theirs: string, answers: boolean[], stored: string, asked: string[]]>([
  ["saved where the map is as it was", "lots roads", [true], "lots:mine roads", [FIRST]],
  ["discarded", "lots roads", [false], "lots roads", [FIRST]],
  ["saved with what others changed", "lots roads:theirs", [true], "lots:mine roads:theirs", [FIRST]],
  ["saved over others' change", "lots:x roads:theirs", [true, true], "lots:mine roads:theirs", [FIRST, AGAINST]],
  ["let go for others' change", "lots:x roads", [true, false], "lots:x roads", [FIRST, AGAINST]],
  ["asked about only where it isn't stored", "lots:mine roads:theirs", [], "lots:mine roads:theirs", []],
])("a change that the tab kept is offered for its map alone, and %s", async (_, theirs, answers, stored, asked) => {
  browser.sessionStorage.set(TAB, JSON.stringify(changeTo("lots:mine roads")));
  if (theirs !== "lots roads") store.write(PATH, mapOf(theirs));
  for (const answer of answers) ask.mockResolvedValueOnce(answer);
  await pageWith().offer("/other.deedmap");
  expect(await opened()).toEqual([stored, ...asked]);
  expect(browser.sessionStorage.size).toBe(0);
});

test("a question that is closed without an answer lets go of nothing", async () => {
  browser.sessionStorage.set(TAB, JSON.stringify(changeTo("lots:mine roads")));
  ask.mockResolvedValueOnce(null).mockResolvedValueOnce(true);
  expect(await opened()).toEqual(["lots roads", FIRST]);
  expect(await opened()).toEqual(["lots:mine roads", FIRST, FIRST]);
});

test.each<[string, waited: boolean, theirs: string, stored: string, asked: string[]]>([
  ["is saved with the map's next opening", false, "", "lots:mine roads", []],
  ["is saved with what others changed", false, "lots roads:theirs", "lots:mine roads:theirs", []],
  ["and arrived isn't saved twice", true, "lots:mine roads", "lots:mine roads", []],
  ["gives way where it was the last moment's", false, "lots:x roads", "lots:x roads", []],
  ["is asked about where it had waited", true, "lots:x roads", "lots:mine roads", [AGAINST]],
])("a closing page's change that wasn't answered %s", async (_, waited, theirs, stored, asked) => {
  pageWith(changeTo("lots:mine roads", waited));
  leave.beforeunload!({});
  if (theirs) store.write(PATH, mapOf(theirs));
  const writes = store.maps.get(PATH)!.mtime + (stored === theirs ? 0 : 1);
  ask.mockResolvedValue(true);
  expect(await opened()).toEqual([stored, ...asked]);
  expect([browser.localStorage.size, store.maps.get(PATH)!.mtime]).toEqual([0, writes]);
});

test("what two tabs leave of one map is saved of both, though neither sees yet what the other keeps", async () => {
  const { getItem } = localStorage;
  localStorage.getItem = () => null;
  for (const words of ["lots:mine roads", "lots roads:mine"]) {
    pageWith(changeTo(words));
    leave.pagehide!({});
  }
  localStorage.getItem = getItem;
  expect(await opened()).toEqual(["lots:mine roads:mine"]);
});

test("what a tab leaves as it closes is saved by one that has shown the map all along, and no sooner", async () => {
  pageWith().map.path = PATH;
  const { storage } = leave;
  const storedOnce = async (event: "beforeunload" | "pagehide") => {
    leave[event]!({});
    for (const [key, newValue] of browser.localStorage) storage!({ key, newValue });
    await vi.advanceTimersByTimeAsync(10_000);
    return namesIn(store.maps.get(PATH)!.doc);
  };
  pageWith(changeTo("lots:mine roads"));
  expect(await storedOnce("beforeunload")).toBe("lots roads"); // its user may stay, and go on
  expect([await storedOnce("pagehide"), browser.localStorage.size]).toEqual(["lots:mine roads", 0]);

  pageWith(changeTo("lots:mine roads:mine"));
  await storedOnce("beforeunload");
  isFull = true; // a large map has no room for a second copy
  expect([await storedOnce("pagehide"), browser.localStorage.size]).toEqual(["lots:mine roads:mine", 0]);
});

test("a change that its store can't take now waits for it, and one that it refuses is offered", async () => {
  const refuse = (status: number, times: number) =>
    store.refusals.push(...Array.from({ length: times }, () => Object.assign(new Error("Not now."), { status })));
  pageWith(changeTo("lots:mine roads"));
  leave.pagehide!({});
  refuse(502, 5);
  const saved = opened();
  await vi.advanceTimersByTimeAsync(20_000);
  expect(await saved).toEqual(["lots:mine roads"]);

  pageWith(changeTo("lots:mine roads:too"));
  leave.pagehide!({});
  refuse(507, 2);
  ask.mockResolvedValue(true);
  expect(await opened()).toEqual(["lots:mine roads:too", FIRST]);
});

test("a change of a project that was deleted waits for it to be restored", async () => {
  pageWith(changeTo("lots:mine roads"));
  leave.pagehide!({});
  const map = store.maps.get(PATH)!;
  store.maps.delete(PATH);
  await expect(pageWith().finishFirst(PATH, read)).rejects.toThrow("does not exist");
  store.maps.set(PATH, map);
  expect(await opened()).toEqual(["lots:mine roads"]);
});

test("what the map gave way with is asked about, and stays kept until then", async () => {
  store.write(PATH, mapOf("lots:x roads"));
  let answer = (_: boolean) => {};
  ask.mockReturnValue(new Promise<boolean>((given) => void (answer = given)));
  const { overtaken, map } = pageWith();
  map.path = PATH;
  const settled = overtaken(changeTo("lots:mine roads"));
  await vi.waitFor(() => expect(ask).toHaveBeenCalledTimes(1), 60_000);
  expect(browser.localStorage.size).toBe(1);
  answer(true);
  await settled;
  expect([namesIn(store.maps.get(PATH)!.doc), browser.localStorage.size]).toEqual(["lots:mine roads", 0]);
});

test("a question that two pages ask is answered once: the other one's answer puts nothing over newer work", async () => {
  store.write(PATH, mapOf("lots:x roads"));
  pageWith(changeTo("lots:mine roads", true));
  leave.pagehide!({});
  const answers: ((answer: boolean) => void)[] = [];
  ask.mockImplementation(() => new Promise<boolean>((given) => void answers.push(given)) as never);
  const both = [opened(), opened()];
  await vi.waitFor(() => expect(answers).toHaveLength(2), 60_000);
  answers[0]!(true);
  await both[0];
  store.write(PATH, mapOf("lots:newest roads"));
  answers[1]!(true);
  await both[1];
  expect(namesIn(store.maps.get(PATH)!.doc)).toBe("lots:newest roads");
});

test("a question waits until its page is looked at, and isn't asked where it was answered by then", async () => {
  const page = Object.assign(document, { hidden: true });
  store.write(PATH, mapOf("lots:x roads"));
  pageWith(changeTo("lots:mine roads", true));
  leave.pagehide!({});
  expect(await opened()).toEqual(["lots:x roads"]);
  ask.mockResolvedValue(false);
  page.hidden = false;
  expect(await opened()).toEqual(["lots:x roads", AGAINST]);
  page.dispatchEvent(new Event("visibilitychange"));
  await vi.advanceTimersByTimeAsync(1000);
  expect(ask).toHaveBeenCalledTimes(1);
});

test("what others may have taken back since comes back only when its owner says so", async () => {
  pageWith({ ...changeTo("lots:mine roads"), since: Date.now() });
  leave.pagehide!({});
  store.write(PATH, mapOf("lots:mine roads")); // it had arrived
  store.write(PATH, mapOf("lots roads"));
  vi.advanceTimersByTime(3_600_000);
  ask.mockResolvedValue(false);
  expect(await opened()).toEqual(["lots roads", AGAINST]);
  expect(browser.localStorage.size).toBe(0);
});

test("what isn't saved for long is kept in the tab, which comes back with it after a crash, until it is saved", async () => {
  const { map } = pageWith(changeTo("lots:mine roads"));
  map.dirty = true;
  await vi.advanceTimersByTimeAsync(11_000);
  expect(browser.sessionStorage.size).toBe(1);
  map.dirty = false;
  await vi.advanceTimersByTimeAsync(5000);
  expect(browser.sessionStorage.size).toBe(0);
});

test("what the tab kept and is saved by now isn't asked about after a reload", async () => {
  const { map } = pageWith(changeTo("lots:mine roads"));
  map.dirty = true;
  await vi.advanceTimersByTimeAsync(11_000);
  expect(browser.sessionStorage.size).toBe(1);
  store.write(PATH, mapOf("lots:newer roads"));
  Object.assign(map, { dirty: false, unsaved: false });
  leave.pagehide!({});
  expect(await opened()).toEqual(["lots:newer roads"]);
});

test("a change that an older version kept is saved on top of what that version had sent", async () => {
  const sent = ["lots:before roads"].map((words) => JSON.stringify(mapOf(words)));
  const { held: _, ...change } = changeTo("lots:mine roads");
  browser.localStorage.set(CLOSED, JSON.stringify({ ...change, at: 1, sent }));
  store.write(PATH, mapOf("lots:before roads"));
  expect(await opened()).toEqual(["lots:mine roads"]);
});
