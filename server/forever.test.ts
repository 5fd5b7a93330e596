import { mkdir, readdir, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { afterEach, expect, test, vi } from "vitest";
import { openServer } from "./stores.fixture";

const held = vi.hoisted(() => ({ name: "", isFull: false }));

/** A folder that this account may not remove, also where the tests run as an account that may do everything. */
vi.mock("node:fs/promises", async (original) => {
  const real = await original<typeof import("node:fs/promises")>();
  const rm: typeof real.rm = async (path, options) => {
    if (held.name && String(path).endsWith(held.name))
      throw Object.assign(new Error("not allowed"), { code: "EACCES" });
    await real.rm(path, options);
    held.isFull = false;
  };
  const writeFile = async (...given: Parameters<typeof real.writeFile>) => {
    if (held.isFull) throw Object.assign(new Error("no room"), { code: "ENOSPC" });
    return real.writeFile(...given);
  };
  return { ...real, rm, writeFile };
});

let server: Awaited<ReturnType<typeof openServer>>;
afterEach(() => server.close());

const ask = async (path: string, method: string, json?: unknown) => {
  const answer = await server.fetch(`api/${path}`, {
    method,
    body: json && JSON.stringify(json),
    headers: { "X-Corvane-App": "1" },
  } as RequestInit);
  return answer.json();
};

test("a project goes for good on a full disk, and its documents are noted once there is room", async () => {
  server = await openServer();
  const { dir, chain } = await ask("projects", "POST", { title: "Howe" });
  const sha256 = "a".repeat(64);
  const events = [
    { id: "d1", kind: "deed", date: "1850", line: "A", documents: [{ path: `../../library/${sha256}.pdf`, sha256 }] },
  ];
  await ask(`chain?path=${chain}`, "PUT", { doc: { chain: "0.1", title: "Howe", lines: [{ id: "A" }], events } });
  await ask(`files?dir=${dir}`, "DELETE");
  await mkdir(join(server.projects, "library"), { recursive: true });
  await writeFile(join(server.projects, "library", `${sha256}.pdf`), "a scan");
  held.isFull = true;
  const gone = await ask("projects/deleted?all=1", "DELETE");
  expect(gone).toMatchObject({ deleted: 1, freed: expect.toSatisfy((bytes: number) => bytes > 0) });
  expect(await readdir(join(server.projects, ".forever"))).toEqual([]);
  expect(await readdir(join(server.projects, ".deleted/.documents"))).toEqual([sha256]); // sent just now: it may be in use
});

test("a project that can't be removed is said to be unfinished, keeps no other from going, and goes later", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  server = await openServer();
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
