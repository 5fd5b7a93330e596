import { openAsBlob } from "node:fs";
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { IDBObjectStore } from "fake-indexeddb";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { type Opened, openPageStore } from "../pages.fixture";

let opened: Opened;
beforeEach(async () => {
  opened = await openPageStore();
});
afterEach(async () => {
  vi.restoreAllMocks();
  await opened.close();
});

const save = (text: string) => opened.store.apiJSON("file?path=/outbox/a.txt", { method: "PUT", body: text });
const read = async (path = "/outbox/a.txt") => (await opened.store.api(`file?path=${path}`)).text();

test.each(["get", "put"] as const)("a save whose %s fails keeps the old file, and says so", async (call) => {
  await save("old");
  vi.spyOn(IDBObjectStore.prototype, call).mockImplementationOnce(() => {
    throw new Error("The disk is full");
  });
  await expect(save("new")).rejects.toThrow("The disk is full");
  expect(await read()).toBe("old");
  await save("new");
  expect(await read()).toBe("new");
});

test("a save that the browser has no room for says so in plain words", async () => {
  await save("old");
  vi.spyOn(IDBObjectStore.prototype, "put").mockImplementationOnce(() => {
    throw new DOMException("", "QuotaExceededError");
  });
  await expect(save("new")).rejects.toThrow("This browser's storage is full, so this wasn't saved.");
});

test("a disk that is nearly full gets no save, which it might cut short: the whole database could go with it", async () => {
  await save("old");
  vi.stubGlobal("CorvaneDesktop", { freeSpace: async () => 1024 ** 2 });
  const put = vi.spyOn(IDBObjectStore.prototype, "put");
  await expect(save("new")).rejects.toThrow("This computer's disk is full, so this wasn't saved.");
  expect(put).not.toHaveBeenCalled();
  vi.unstubAllGlobals();
  expect(await read()).toBe("old");
});

function giveUpNextPut(): void {
  const put = IDBObjectStore.prototype.put;
  vi.spyOn(IDBObjectStore.prototype, "put").mockImplementationOnce(function (this: IDBObjectStore, ...args) {
    const request = put.apply(this, args);
    this.transaction.abort();
    return request;
  });
}

test("a save whose transaction is given up keeps the old file, and says so", async () => {
  await save("old");
  giveUpNextPut();
  await expect(save("new")).rejects.toThrow();
  expect(await read()).toBe("old");
});

test("where the database takes no files, as in Safari's private windows, the page holds them until it closes", async () => {
  giveUpNextPut();
  await save("one");
  const { store } = opened;
  expect([await read(), await store.keepsFiles(), store.memoryWrites]).toEqual(["one", false, 1]);
});

test("with the first save the browser is asked to keep it for good", async () => {
  const persist = vi.fn(async () => true);
  vi.stubGlobal("navigator", { storage: { persist } });
  await opened.store.apiJSON("files/list");
  expect(persist).not.toHaveBeenCalled(); // some ask their owner
  await save("one");
  await save("two");
  expect(persist).toHaveBeenCalledOnce();
  vi.unstubAllGlobals();
});

test("the lists of projects and maps hand out no older revision and no document: after years these took seconds", async () => {
  const { apiJSON } = opened.store;
  const write = (path: string) => apiJSON(`file?path=/outbox/${path}`, { method: "PUT", body: "{}" });
  const files = [
    "library/deed.pdf",
    ...["chain.history/9.chain", "deedmap", "chain.history/10.chain"].map((name) => `deedmaps/a/a.${name}`),
  ];
  const times = [];
  for (const path of files) times.push((await write(path)).mtime);
  const handedOut = vi.spyOn(IDBObjectStore.prototype, "getAll").mock.results;
  const { projects } = await apiJSON("projects");
  const { maps } = await apiJSON("deedmaps");
  expect([projects.length, projects[0].modified, maps.length]).toEqual([1, times.at(-1), 1]);
  const paths = handedOut.flatMap(({ value }) => value.result.map(({ path }: { path: string }) => path));
  expect(new Set(paths)).toEqual(
    new Set(["chain.history/10.chain", "deedmap"].map((name) => `/outbox/deedmaps/a/a.${name}`)),
  );
});

test("a file picked from the disk is kept whole, though it leaves the disk", async () => {
  const folder = await mkdtemp(join(tmpdir(), "corvane-picked-"));
  await writeFile(join(folder, "plan.pdf"), "plan");
  const picked = new File([await openAsBlob(join(folder, "plan.pdf"))], "plan.pdf");
  await opened.store.api("file?path=/outbox/plan.pdf", { method: "PUT", body: picked });
  await rm(folder, { recursive: true });
  expect(await read("/outbox/plan.pdf")).toBe("plan");
});

test("a file keeps its link until it changes; then the old link is withdrawn", async () => {
  const link = async () => (await opened.store.apiJSON("files/list")).files[0].url;
  await save("one");
  const first = await link();
  expect([await link(), await (await fetch(first)).text()]).toEqual([first, "one"]);
  await save("two");
  const second = await link();
  expect(await (await fetch(second)).text()).toBe("two");
  await expect(fetch(first)).rejects.toThrow();
});

test("while the store is read-only, only imports write", async () => {
  await save("one");
  opened.store.setReadOnly("Closed for now.");
  await expect(save("two")).rejects.toMatchObject({ status: 403, message: "Closed for now." });
  await opened.store.api("file?path=/outbox/a.txt", { method: "put", body: "three", import: true });
  expect(await read()).toBe("three");
  expect((await opened.store.apiJSON("files/resolve", { method: "POST", json: { paths: ["/x"] } })).files).toEqual({
    "/x": null,
  });
  const computer = opened.store.computer.api("file?path=/outbox/a.txt", { method: "PUT", import: true });
  await expect(computer).rejects.toThrow("Only reading here.");
});

test("the agent project's copy replaces the last one, and is listed nowhere", async () => {
  const { merroCopy, apiJSON } = opened.store;
  const files = ["a.deedmap", "../out", "in/b.txt", "C:/p.pdf"].map((name) => ({
    name,
    blob: new Blob(['{"deedmap":"0.1"}']),
  }));
  const first = await merroCopy.keep("Howe Farm", files);
  const second = await merroCopy.keep("Howe Farm", files);
  await expect(read(`${first}/in/b.txt`)).rejects.toMatchObject({ status: 404 });
  expect(await apiJSON(`deedmap?path=${second}/a.deedmap`)).toMatchObject({ writable: false });
  expect([(await apiJSON("deedmaps")).maps, merroCopy.has(`${second}/out`)]).toEqual([[], true]);
  expect(await read(`${second}/C:/p.pdf`)).toBe('{"deedmap":"0.1"}');
  await expect(read(`${second}/out`)).rejects.toMatchObject({ status: 404 });
});

test("registries and Auto jobs say where they are kept", async () => {
  expect(await opened.store.apiJSON("registries")).toMatchObject({ available: false, registries: [] });
  await expect(opened.store.api("registry?id=1")).rejects.toThrow("Registries are kept on your firm's Corvane server");
  await expect(opened.store.api("job/stop", { method: "POST" })).rejects.toThrow(
    "Auto runs on your firm's Corvane server",
  );
});

test.each([
  ["/outbox/deedmaps/a", "../b/./c.pdf", "/outbox/deedmaps/b/c.pdf"],
  ["/x", "C:/a/../../b", "C:/b"],
  ["/", "..", "/"],
  ["/a", "b\\..\\c", "/a/b\\..\\c"],
])("from %s, %s is %s", (dir, src, path) => {
  expect(opened.store.normPath(dir, src)).toBe(path);
});
