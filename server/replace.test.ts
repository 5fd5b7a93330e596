import { afterEach, beforeEach, expect, test } from "vitest";
import type { Opened } from "../src/store/pages.fixture";
import { openServerStore } from "./stores.fixture";

let opened: Opened;
beforeEach(async () => {
  opened = await openServerStore();
});
afterEach(() => opened.close());

test.each([
  [1, { replace: true }],
  [2, { replace: true }],
  [3, { replace: true }],
  [3, { name: "howe-farm-2" }],
])("when write %i of a project file fails, the server holds what it held: %o", async (failing, how) => {
  const { api, apiJSON } = opened.store;
  // Loaded now, so that they share the opened page's store.
  const { CorvaneProject } = await import("../src/store");
  const { projectStoreOf } = await import("../src/workspace/projects/project-store");
  const { dir, map } = await apiJSON("projects", { method: "POST", json: { title: "Howe Farm" } });
  const { bytes } = await CorvaneProject.pack(projectStoreOf(opened.store), map);
  await api(`file?path=${dir}/plan.pdf`, { method: "PUT", body: "plan" });
  const files = () => apiJSON("files/list?dir=deedmaps");
  const before = await files();

  const store = projectStoreOf(opened.store);
  let writes = 0;
  const write: typeof store.write = async (path, file) => {
    if (++writes === failing) throw new Error("The disk is full.");
    return store.write(path, file);
  };
  await expect(CorvaneProject.unpack({ ...store, write }, bytes, how)).rejects.toThrow(/^The disk is full\.$/);
  expect(await files()).toEqual(before);
  expect((await apiJSON("projects/deleted")).deleted).toEqual([]);
});
