import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { Dialogs } from "../../frame";
import { CorvaneUpdateBar } from "../../store";
import { createUnsaved } from "./unsaved-map";

const KEY = "corvane.unsaved.map";
const CHANGE = { path: "/howe.deedmap", base: 1, doc: { layers: ["mine"] }, at: 0 };

let tab: Map<string, string>;
let isFull: boolean;
let newest: number;
let stored: string[];
const reload = vi.fn();
const toast = vi.fn();
const put = vi.fn();
const ask = vi.spyOn(Dialogs, "choose");

function unsaved() {
  const map = {
    ...CHANGE,
    docToSave: () => CHANGE.doc,
    unsaved: true,
    mtime: 1,
    view: {},
    flushSave: async () => {},
    open: vi.fn(),
  };
  const storage = {
    server: {},
    api: async (_: string, { json, allow409 }: { json: unknown; allow409?: boolean }) => {
      const status = put(json);
      if (status >= 400 && !(allow409 && status === 409)) throw Object.assign(new Error("refused"), { status });
      return { status };
    },
    apiJSON: async () => ({ mtime: newest, doc: { layers: stored } }),
  };
  const ws = { edition: { VIEWER: false }, storage, connection: { level: { old: false } }, toast, map };
  // biome-ignore lint/suspicious/noExplicitAny: only what it uses
  return createUnsaved(ws as any);
}

beforeEach(() => {
  vi.clearAllMocks();
  tab = new Map();
  isFull = false;
  newest = 7;
  vi.stubGlobal("sessionStorage", {
    getItem: (key: string) => tab.get(key) ?? null,
    setItem(key: string, text: string) {
      if (isFull) throw new Error("full");
      tab.set(key, text);
    },
    removeItem: (key: string) => tab.delete(key),
  });
  vi.stubGlobal("addEventListener", () => {});
  vi.stubGlobal("location", { reload });
});
afterEach(() => vi.unstubAllGlobals());

test("the page reloads over a map's unsaved change only once the tab has kept it", async () => {
  unsaved();
  ask.mockResolvedValue(true);
  isFull = true;
  await CorvaneUpdateBar.reload();
  expect([reload.mock.calls.length, toast.mock.calls[0]?.[1]]).toEqual([0, true]);
  isFull = false;
  await CorvaneUpdateBar.reload();
  expect(reload).toHaveBeenCalledTimes(1);
  expect(JSON.parse(tab.get(KEY)!)).toMatchObject({ path: CHANGE.path, doc: CHANGE.doc });
});

test.each<[string, answers: boolean[], saves: number[], saved: unknown[], isKept: boolean]>([
  ["saved where the map is as it was", [true], [200], [1], false],
  ["discarded", [false], [], [], false],
  ["saved over others' change", [true, true], [409, 200], [1, 7], false],
  ["let go for others' change", [true, false], [409], [1], false],
  ["kept on when others change the map once more", [true, true], [409, 409], [1, 7], true],
])("a kept change is offered for its map alone, and %s", async (_, answers, saves, saved, isKept) => {
  tab.set(KEY, JSON.stringify(CHANGE));
  for (const answer of answers) ask.mockResolvedValueOnce(answer);
  for (const status of saves) put.mockReturnValueOnce(status);
  const { offer } = unsaved();
  await offer("/other.deedmap");
  expect(ask).not.toHaveBeenCalled();
  await offer(CHANGE.path);
  expect(put.mock.calls.map(([json]) => json.base_mtime)).toEqual(saved);
  expect(tab.has(KEY)).toBe(isKept);
});

test("a change that was stored, though its answer was lost, is no conflict", async () => {
  stored = CHANGE.doc.layers;
  put.mockReturnValueOnce(409);
  await unsaved().overtaken(CHANGE);
  expect([ask.mock.calls.length, tab.has(KEY), toast.mock.calls.length]).toEqual([0, false, 1]);
});

test("a change that a closing page didn't get through is saved with the map's next opening, or offered", async () => {
  const left = new Map([[`corvane.closing.map:${CHANGE.path}`, JSON.stringify({ ...CHANGE, at: 1 })]]);
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => left.get(key) ?? null,
    removeItem: (key: string) => left.delete(key),
  });
  newest = CHANGE.base;
  put.mockReturnValueOnce(507);
  const { finishSave, offer } = unsaved();
  await finishSave(CHANGE.path);
  expect(left.size).toBe(0);
  ask.mockResolvedValueOnce(true);
  put.mockReturnValueOnce(200);
  await offer(CHANGE.path);
  expect(put.mock.calls.map(([json]) => json.doc)).toEqual([CHANGE.doc, CHANGE.doc]);
});

test.each([
  ["had waited for the store is offered", true, ["theirs"], true],
  ["had waited and arrived after all is done", true, CHANGE.doc.layers, false],
  ["was only the last moment's gives way", false, ["theirs"], false],
])("a closing page's change that %s, where the map has changed since", async (_, waited, layers, isKept) => {
  const left = new Map([[`corvane.closing.map:${CHANGE.path}`, JSON.stringify({ ...CHANGE, at: 1, waited })]]);
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => left.get(key) ?? null,
    removeItem: (key: string) => left.delete(key),
  });
  stored = layers;
  await unsaved().finishSave(CHANGE.path);
  expect([left.size, tab.has(KEY)]).toEqual([0, isKept]);
});

test("a closing page's last change goes on top of the save that was still on its way", async () => {
  const sent = [JSON.stringify({ layers: ["a moment before"] })];
  const left = new Map([[`corvane.closing.map:${CHANGE.path}`, JSON.stringify({ ...CHANGE, at: 1, sent })]]);
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => left.get(key) ?? null,
    removeItem: (key: string) => left.delete(key),
  });
  stored = ["a moment before"];
  put.mockReturnValueOnce(200);
  await unsaved().finishSave(CHANGE.path);
  expect([left.size, put.mock.calls]).toEqual([0, [[{ doc: CHANGE.doc, base_mtime: newest }]]]);
});
