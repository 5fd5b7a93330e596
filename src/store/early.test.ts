import { afterEach, beforeEach, expect, test, vi } from "vitest";

const MAP = "/firm/howe/howe.deedmap";
const MAP_PATH = `deedmap?path=${encodeURIComponent(MAP)}`;
const CHAIN_PATH = `chain?path=${encodeURIComponent("/firm/howe/howe.chain")}`;
const INFO = { version: "1", sample_map: MAP };

let kept: Map<string, string>;
let asked: string[];

beforeEach(() => {
  vi.resetModules();
  kept = new Map();
  asked = [];
  vi.stubGlobal("corvaneEarly", undefined);
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, value: string) => kept.set(key, value),
  });
  vi.stubGlobal("document", { querySelector: () => ({}), documentElement: { classList: { remove() {} } } });
  const answers = new Map<string, object>([
    ["status", { version: "1", authorized: true, api: 1, oldest_api: 1, info: INFO }],
    ["deedmaps", { maps: [{ path: MAP }] }],
    [MAP_PATH, { path: MAP, doc: { chain: "howe.chain" } }],
  ]);
  vi.stubGlobal("fetch", async (address: string, { method = "GET" } = {}) => {
    const path = address.slice("api/".length);
    asked.push(method === "GET" ? path : `${method} ${path}`);
    return Response.json(answers.get(path) ?? {});
  });
});
afterEach(() => vi.unstubAllGlobals());

/** The page's head, whose answers have come, and the store of the page's code. */
async function start() {
  const { askEarly } = await import("./early");
  const { beginStart } = await import("../base");
  beginStart();
  await askEarly({ lastMap: "last", closingMap: "closing:" });
  return (await import("./index")).LocalApi;
}

test("what a start asks is asked once, and a later question anew", async () => {
  const { apiJSON } = await start();
  const early = ["status", "deedmaps", MAP_PATH, CHAIN_PATH];
  expect(asked).toEqual(early);
  await apiJSON("deedmaps");
  expect((await apiJSON(MAP_PATH)).path).toBe(MAP);
  expect(asked).toEqual(early);
  await apiJSON(MAP_PATH);
  expect(asked).toEqual([...early, MAP_PATH]);
});

test("after a change nothing is answered from before it", async () => {
  const { api, apiJSON } = await start();
  await api(MAP_PATH, { method: "PUT", json: {} });
  await apiJSON(CHAIN_PATH);
  expect(asked.slice(-2)).toEqual([`PUT ${MAP_PATH}`, CHAIN_PATH]);
});

test("the last map is asked for, unless its last change may still be on its way", async () => {
  kept.set("last", JSON.stringify(MAP));
  await start();
  expect(asked).toEqual(["status", MAP_PATH, CHAIN_PATH]);
  kept.set(`closing:${MAP}`, "{}");
  await start();
  expect(asked.slice(3)).toEqual(["status"]);
});
