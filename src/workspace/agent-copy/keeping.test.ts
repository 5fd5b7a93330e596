import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createKeeping, type Keeping } from "./keeping";

const MB = 2 ** 20;
const sizes: Record<string, number> = { a: 20 * MB, b: 20 * MB, c: 20 * MB, d: 5 * MB, big: 30 * MB };
const layer = (id: string) => ({ id, type: "raster", src: `/merro/howe/scans/${id}.png` });
const map = {
  path: "/merro/howe/howe.deedmap",
  doc: {
    title: "Howe Farm",
    layers: [...["big", "a", "a", "b", "c", "d"].map(layer), { id: "l", type: "raster", src: "../lib/x.pdf" }],
  },
};
const sizeOf = (path: string) => sizes[path.split("/").at(-1)!.replace(".png", "")] ?? 0;

let keeping: Keeping;
let kept: Map<string, unknown>;
/** What is written, and how each writing ends. */
let writing: { files: { name: string; blob: Blob }[]; end(): void }[];
const clear = vi.fn(async () => {});
const read = vi.fn();

beforeEach(() => {
  vi.useFakeTimers({ now: 1e9 });
  vi.clearAllMocks();
  kept = new Map();
  writing = [];
  vi.stubGlobal("fetch", async (url: string) => {
    read(url);
    return { ok: true, blob: async () => ({ size: sizeOf(url) }) as Blob };
  });
  const storage = {
    init: async () => ({ seeded: false, server: true }),
    apiJSON: async (_: string, { json }: { json: { paths: string[] } }) => ({
      files: Object.fromEntries(json.paths.map((path) => [path, { size: sizeOf(path), url: path }])),
    }),
    merroCopy: {
      ROOT: "/merro-copy",
      has: () => true,
      clear,
      keep: (_: string, files: { name: string; blob: Blob }[]) =>
        new Promise<string>((resolve) => {
          writing.push({ files, end: () => resolve(`/merro-copy/${writing.length}`) });
        }),
    },
  };
  const settings = {
    get: <T>(key: string, otherwise: T) => (kept.get(key) as T) ?? otherwise,
    set: (key: string, value: unknown) => !!kept.set(key, value),
    del: (key: string) => void kept.delete(key),
  };
  // biome-ignore lint/suspicious/noExplicitAny: only what keeping uses
  keeping = createKeeping({ build: { merro: { name: "M", agent: "1" } }, storage, settings, map } as any);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test("copies are a minute apart, but a page being hidden keeps one at once", async () => {
  keeping.plan(true);
  await vi.advanceTimersByTimeAsync(1500);
  writing[0]!.end();
  await vi.advanceTimersByTimeAsync(20_000);
  keeping.plan(false);
  await vi.advanceTimersByTimeAsync(39_000);
  expect(writing).toHaveLength(1);
  keeping.plan(true);
  keeping.plan(false); // never puts off what was planned
  await vi.advanceTimersByTimeAsync(1500);
  expect(writing).toHaveLength(2);
});

test("a copy waits until the one before is whole", async () => {
  keeping.plan(true);
  await vi.advanceTimersByTimeAsync(1500);
  keeping.plan(true);
  await vi.advanceTimersByTimeAsync(5000);
  expect(writing).toHaveLength(1);
  writing[0]!.end();
  await vi.advanceTimersByTimeAsync(0);
  expect(writing).toHaveLength(2);
});

test("the map's own files go along as far as there is room, each once", async () => {
  keeping.plan(true);
  await vi.advanceTimersByTimeAsync(1500);
  const { files, end } = writing[0]!;
  expect(files.map(({ name }) => name)).toEqual(["scans/a.png", "scans/b.png", "scans/c.png", "howe.deedmap"]);
  expect(read).toHaveBeenCalledTimes(3);
  const { layers } = JSON.parse(await files.at(-1)!.blob.text());
  expect(layers.map(({ src }: { src: string }) => src)).toEqual([
    "/merro/howe/scans/big.png",
    ...["scans/a.png", "scans/a.png", "scans/b.png", "scans/c.png"],
    "/merro/howe/scans/d.png",
    "../lib/x.pdf",
  ]);
  end();
  await vi.advanceTimersByTimeAsync(0);
  expect(kept.get("merroCopy")).toMatchObject({ map: "/merro-copy/1/howe.deedmap", title: "Howe Farm", agentId: "1" });
});

test("let go for good while it is written, a copy is cleared and leaves no record, and no other follows", async () => {
  keeping.plan(true);
  await vi.advanceTimersByTimeAsync(1500);
  const gone = keeping.drop();
  writing[0]!.end();
  await gone;
  keeping.plan(true);
  await vi.advanceTimersByTimeAsync(5000);
  expect([writing.length, clear.mock.calls.length, kept.has("merroCopy")]).toEqual([1, 1, false]);
});

test("the copy of another agent's project goes, and whom the chats of before were with stays known", async () => {
  kept.set("merroCopy", { map: "/merro-copy/1/lane.deedmap", agent: "M", agentId: "2" });
  await keeping.check();
  expect(Object.fromEntries(kept)).toEqual({ chatsWith: "2" });
});
