import { readdir } from "node:fs/promises";
import { join } from "node:path";
import { afterEach, expect, test, vi } from "vitest";
import { openServer } from "./stores.fixture";

const held = vi.hoisted(() => ({ name: "" }));

/** A folder that this account may not remove, also where the tests run as an account that may do everything. */
vi.mock("node:fs/promises", async (original) => {
  const real = await original<typeof import("node:fs/promises")>();
  const rm: typeof real.rm = async (path, options) => {
    if (held.name && String(path).endsWith(held.name))
      throw Object.assign(new Error("not allowed"), { code: "EACCES" });
    return real.rm(path, options);
  };
  return { ...real, rm };
});

let server: Awaited<ReturnType<typeof openServer>>;
afterEach(() => server.close());

test("a project that can't be removed is said to be unfinished, keeps no other from going, and goes later", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  server = await openServer();
  const ask = async (path: string, method: string, json?: unknown) => {
    const answer = await server.fetch(`api/${path}`, {
      method,
      body: json && JSON.stringify(json),
      headers: { "X-Corvane-App": "1" },
    } as RequestInit);
    return answer.json();
  };
  for (const title of ["Howe", "Marsh"]) {
    const { dir } = await ask("projects", "POST", { title });
    await ask(`files?dir=${dir}`, "DELETE");
  }
  const going = () => readdir(join(server.projects, ".forever"));

  held.name = "-howe";
  expect(await ask("projects/deleted?all=1", "DELETE")).toMatchObject({ deleted: 2, unfinished: true });
  expect(await going()).toEqual([expect.stringMatching(/-howe$/)]);
  expect(await ask("projects/deleted?all=1", "DELETE")).toMatchObject({ deleted: 0, unfinished: true });
  held.name = "";
  expect(await ask("projects/deleted?all=1", "DELETE")).toMatchObject({ deleted: 0, unfinished: false });
  expect(await going()).toEqual([]);
});
