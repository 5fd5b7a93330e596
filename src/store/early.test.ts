import { afterEach, beforeEach, expect, test, vi } from "vitest";

const MAP = "/firm/howe/howe.deedmap";
const MAP_PATH = `deedmap?path=${encodeURIComponent(MAP)}`;
const CHAIN_PATH = `chain?path=${encodeURIComponent("/firm/howe/howe.chain")}`;

let kept: Map<string, string>;
let asked: string[];
/** What is asked is answered once this is over. */
let line: Promise<void>;

beforeEach(() => {
  vi.resetModules();
  kept = new Map();
  asked = [];
  line = Promise.resolve();
  vi.stubGlobal("corvaneEarly", undefined);
  vi.stubGlobal("localStorage", {
    get length() {
      return kept.size;
    },
    key: (at: number) => [...kept.keys()][at],
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, value: string) => kept.set(key, value),
  });
  vi.stubGlobal("document", { querySelector: () => ({}), documentElement: { classList: { remove() {} } } });
  const next = { deedmaps: { maps: [] }, [MAP_PATH]: { path: MAP }, [CHAIN_PATH]: { path: "early" } };
  const status = { version: "1", authorized: true, api: 1, oldest_api: 1, info: { version: "1" }, next };
  vi.stubGlobal("fetch", async (address: string, { method = "GET" } = {}) => {
    const path = address.slice("api/".length);
    asked.push(method === "GET" ? path : `${method} ${path}`);
    await line;
    return Response.json(path.startsWith("status") ? status : {});
  });
});
afterEach(() => vi.unstubAllGlobals());

/** The page's head, and the store of the page's code. */
async function start() {
  const { askEarly } = await import("./early");
  const { beginStart } = await import("../base");
  beginStart();
  askEarly({ lastMap: "last", closingMap: "closing:" });
  return (await import("./index")).LocalApi;
}

test("what a start asks is asked once, and a later question anew", async () => {
  const { apiJSON } = await start();
  await apiJSON("deedmaps");
  expect((await apiJSON(MAP_PATH)).path).toBe(MAP);
  expect(asked).toEqual(["status?open="]);
  await apiJSON(MAP_PATH);
  expect(asked).toEqual(["status?open=", MAP_PATH]);
});

test("after a change nothing is answered from before it", async () => {
  const { api, apiJSON } = await start();
  await api(MAP_PATH, { method: "PUT", json: {} });
  expect((await apiJSON(CHAIN_PATH)).path).toBeUndefined();
});

test("an answer that is late for the start isn't kept for later", async () => {
  let answers = () => {};
  line = new Promise((resolve) => {
    answers = resolve;
  });
  const { apiJSON } = await start();
  const chain = apiJSON(CHAIN_PATH);
  (await import("./early")).endEarlyAnswers();
  answers();
  expect((await chain).path).toBeUndefined();
});

test("the last map is asked for, unless its last change may still be on its way", async () => {
  kept.set("last", JSON.stringify(MAP));
  await start();
  kept.set(`closing:${MAP}\npage`, "{}");
  await start();
  expect(asked).toEqual([`status?open=${encodeURIComponent(MAP)}`, "status"]);
});
