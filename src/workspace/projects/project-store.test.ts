import { openAsBlob } from "node:fs";
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { ApiError } from "../../store/types";
import { packedFrom, projectStoreOf } from "./project-store";

const failures: Record<string, ApiError> = {
  "/lost.pdf": new ApiError("No such file.", { status: 404 }),
  "/large.tif": new ApiError("That file is too large to pass on.", { status: 400, tooLarge: true }),
  "/away.pdf": new ApiError("Corvane's server can't be reached.", { offline: true }),
  "/signed-out.pdf": new ApiError("Sign in again.", { status: 401 }),
};

const api = async (address: string) => {
  throw failures[decodeURIComponent(address.slice("file?path=".length))];
};
test("the page's own store keeps nothing of a project file that may leave the disk", async () => {
  const folder = await mkdtemp(join(tmpdir(), "corvane-picked-"));
  await writeFile(join(folder, "job.corvane"), "the plan");
  const picked = await openAsBlob(join(folder, "job.corvane"));
  const apiJSON = vi.fn(async (_: string, __: { body: Blob }) => ({}));
  const store = projectStoreOf({ apiJSON, server: null } as unknown as Parameters<typeof projectStoreOf>[0]);
  await store.write("/outbox/plan.pdf", picked.slice(4));
  await rm(folder, { recursive: true });
  expect(await apiJSON.mock.lastCall![1].body.text()).toBe("plan");
});

test("a picked file that is gone isn't taken for a broken line, whose browser says the same", async () => {
  const folder = await mkdtemp(join(tmpdir(), "corvane-picked-"));
  await writeFile(join(folder, "job.corvane"), "the plan");
  const picked = await openAsBlob(join(folder, "job.corvane"));
  const apiJSON = () => Promise.reject(failures["/away.pdf"]);
  const store = projectStoreOf({ apiJSON, server: {} } as unknown as Parameters<typeof projectStoreOf>[0]);
  await expect(store.write("/outbox/plan.pdf", picked.slice(4))).rejects.toThrow("can't be reached");
  await rm(folder, { recursive: true });
  await expect(store.write("/outbox/plan.pdf", picked.slice(4))).rejects.toHaveProperty("name", "NotReadableError");
});

const map = { path: "/howe.deedmap", unsaved: true, docToSave: () => ({ title: "As on screen" }) };
const packed = packedFrom({ storage: { api }, store: {}, map } as unknown as Parameters<typeof packedFrom>[0]);

test("a package has the map's change that couldn't be saved", async () => {
  const bytes = await packed.read("/howe.deedmap");
  expect(JSON.parse(new TextDecoder().decode(bytes!))).toEqual({ title: "As on screen" });
});

test("only a file that the store says it hasn't is left out of a package", async () => {
  await expect(packed.read("/lost.pdf")).resolves.toBeNull();
  await expect(packed.read("/large.tif")).resolves.toBeNull();
  expect([...packed.tooLarge]).toEqual(["/large.tif"]);
  await expect(packed.read("/away.pdf")).rejects.toThrow("can't be reached");
  await expect(packed.read("/signed-out.pdf")).rejects.toThrow("Sign in again");
});
