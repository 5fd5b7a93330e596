import { beforeEach, expect, test, vi } from "vitest";
import { chain, madeUpWorkspace } from "../workspace.fixture";
import { install } from "./chain-loading";

let ws: ReturnType<typeof madeUpWorkspace>;
let answers: Map<string, (doc: unknown) => void>;
beforeEach(() => {
  ws = madeUpWorkspace();
  install(ws);
  answers = new Map();
  ws.apiJSON.mockImplementation(
    (request: string) => new Promise((resolve) => answers.set(decodeURIComponent(request.split("path=")[1]!), resolve)),
  );
});

const DEEDS = chain({ "d1 1950": [[]], "d2 1980": [[]] });
const answer = (path: string, doc: unknown = DEEDS) => answers.get(path)!({ path, mtime: 1, writable: true, doc });

test("the chain asked for last is shown, whichever answers last", async () => {
  const first = ws.loadChain("/a.chain");
  const second = ws.loadChain("/b.chain");
  answer("/b.chain");
  answer("/a.chain");
  await Promise.all([first, second]);
  expect(ws.chain.path).toBe("/b.chain");
  expect(ws.titleFlow.setChain).toHaveBeenCalledTimes(1);
});

test.each([undefined, 7, ["a.chain"]])(
  "a map whose chain is %j isn't shown the one of the map before",
  async (named) => {
    const before = ws.loadChain("/a.chain");
    ws.deedmap.doc = { layers: [], chain: named as unknown as string };
    await ws.loadChainFor("/jobs/b/b.deedmap");
    answer("/a.chain");
    await before;
    expect([ws.chain.path, ws.chain.doc, ws.timeline.ready]).toEqual([null, null, false]);
    expect(ws.chainView.setChain).not.toHaveBeenCalled();
  },
);

test("a chain opens at the date and the instrument it was left at; read again, it keeps today's", async () => {
  ws.store.set("timeline:/a.chain", 1960);
  ws.store.set("selected:/a.chain", "d1");
  const load = async () => {
    const loaded = ws.loadChain("/a.chain");
    answer("/a.chain");
    await loaded;
  };
  await load();
  expect(ws.timeline.value).toBe(1960);
  expect(ws.chainView.select).toHaveBeenCalledWith("d1", { keepTimeline: true });
  ws.timeline.set(1990);
  await load();
  expect(ws.timeline.value).toBe(1990);
  expect(ws.chainView.select).toHaveBeenCalledTimes(1);
});

test("a reload that fails leaves the chain standing; a chain that can't be opened says why", async () => {
  const opened = ws.loadChain("/a.chain");
  answer("/a.chain");
  await opened;
  ws.apiJSON.mockRejectedValue(new Error("the server is busy"));
  await ws.loadChain("/a.chain");
  expect(ws.toast).toHaveBeenCalledWith(expect.stringContaining("(the server is busy). Corvane will try again."), true);
  expect(ws.chain.path).toBe("/a.chain");
  await ws.loadChain("/b.chain");
  expect(ws.chainView.empty).toHaveBeenCalledWith("Couldn't open the chain of title: the server is busy");
  expect(ws.chain.path).toBeNull();
});

test("one listener's trouble isn't the others'", async () => {
  const hears = vi.fn();
  const said = vi.spyOn(console, "error").mockImplementation(() => {});
  ws.chainLoaded.add(() => {
    throw new Error("trouble");
  });
  ws.chainLoaded.add(hears);
  const loaded = ws.loadChain("/a.chain");
  answer("/a.chain");
  await loaded;
  expect(hears).toHaveBeenCalledWith(expect.objectContaining({ path: "/a.chain" }), false);
  expect(ws.titleFlow.setChain).toHaveBeenCalled();
  said.mockRestore();
});
