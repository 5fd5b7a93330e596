import { afterEach, beforeEach, expect, test } from "vitest";
import type { Opened } from "../src/store/pages.fixture";
import { openServerStore } from "./stores.fixture";

let opened: Opened;
beforeEach(async () => {
  opened = await openServerStore();
});
afterEach(() => opened.close());

test.each([1, 2, 3])("a project comes back as it was when write %i of the one replacing it fails", async (failing) => {
  const { api, apiJSON } = opened.store;
  // Loaded now, so that they share the opened page's store.
  const { CorvaneProject } = await import("../src/store");
  const { projectStoreOf } = await import("../src/workspace/projects/project-store");
  const { dir, map } = await apiJSON("projects", { method: "POST", json: { title: "Howe Farm" } });
  const { bytes } = await CorvaneProject.pack(projectStoreOf(opened.store), map);
  await api(`file?path=${dir}/plan.pdf`, { method: "PUT", body: "plan" });
  const files = () => apiJSON(`files/list?dir=${dir}`);
  const before = await files();

  const store = projectStoreOf(opened.store);
  let writes = 0;
  const write: typeof store.write = async (path, file) => {
    if (++writes === failing) throw new Error("The disk is full.");
    return store.write(path, file);
  };
  await expect(CorvaneProject.unpack({ ...store, write }, bytes, { replace: true })).rejects.toThrow(
    /^The disk is full\.$/,
  );
  expect(await files()).toEqual(before);
  expect((await apiJSON("projects/deleted")).deleted).toEqual([]);
});
