import { beforeEach, expect, test, vi } from "vitest";
import { deeds } from "./deeds.fixture";
import { createOpenChain } from "./documents/open-chain";
import { chainDeps } from "./editors";
import { createProjectVersion } from "./projects/project-version";

const FILES: Record<string, unknown> = {
  "chain?path=%2Fjob%2Fa.chain": { path: "/job/a.chain", mtime: 1, writable: true, doc: deeds({ "D1 1950": [] }) },
  deedmaps: {
    maps: ["/job/a.deedmap", "/job/b.deedmap", "/other/c.deedmap", "/job/d.deedmap"].map((path) => ({ path })),
  },
  "deedmap?path=%2Fjob%2Fb.deedmap": { doc: { title: "The plan" } },
  "deedmap?path=%2Fjob%2Fd.deedmap": { doc: {} },
};

const storage = {
  api: vi.fn(),
  apiJSON: vi.fn(async (route: string) => FILES[route] ?? Promise.reject(new Error(`No ${route}`))),
  readOnly: null as string | null,
  LIBRARY: "/library",
};
const mode = { edit: true };
const map = { path: "/job/a.deedmap", doc: { title: "" } };
let deps: ReturnType<typeof chainDeps>;

beforeEach(async () => {
  const versions = createProjectVersion();
  const chain = createOpenChain({ storage: storage as never, versions }, () => ({ shown: vi.fn(), failed: vi.fn() }));
  deps = chainDeps({ storage: storage as never, versions, toast: vi.fn(), chain, map: map as never, mode });
  await chain.read("/job/a.chain");
});

test("the next save is based on the newest version that a refusal named", () => {
  deps.saved!(2, { n: 4, id: "d" });
  deps.conflict!({ reason: "behind", head: { n: 7, id: "g" } });
  deps.conflict!({ error: "The chain changed since you opened it.", head: { n: 9 } });
  expect(deps.current()).toMatchObject({ path: "/job/a.chain", mtime: 1, version: 7 });
});

test("the other maps beside the chain are all read, or none", async () => {
  expect(deps.map!()).toEqual({ doc: map.doc, name: "a.deedmap" });
  expect((await deps.otherMaps!()).map(({ name }) => name)).toEqual(["The plan", "d.deedmap"]);
  delete FILES["deedmap?path=%2Fjob%2Fd.deedmap"];
  await expect(deps.otherMaps!()).rejects.toThrow("No deedmap");
});

test("the store's reason comes before View mode's", () => {
  mode.edit = false;
  expect(deps.readOnly!()).toMatch(/^You're in View mode/);
  storage.readOnly = "This copy only reads.";
  expect(deps.readOnly!()).toBe("This copy only reads.");
});
