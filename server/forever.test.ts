import { mkdir, readdir, utimes, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { afterEach, expect, test, vi } from "vitest";
import { openServer } from "./stores.fixture";

const held = vi.hoisted(() => ({
  name: "",
  isFull: false,
  reading: Promise.resolve(),
  readers: 0,
  isAnothers: false,
  beforeDocument: async () => {},
}));

/** A folder that this account may not remove, also where the tests run as an account that may do everything. */
vi.mock("node:fs/promises", async (original) => {
  const real = await original<typeof import("node:fs/promises")>();
  const rm: typeof real.rm = async (path, options) => {
    if (held.name && String(path).endsWith(held.name))
      throw Object.assign(new Error("not allowed"), { code: "EACCES" });
    if (String(path).endsWith(".pdf")) await held.beforeDocument();
    await real.rm(path, options);
    held.isFull = false;
  };
  const writeFile = async (...given: Parameters<typeof real.writeFile>) => {
    if (held.isFull) throw Object.assign(new Error("no room"), { code: "ENOSPC" });
    return real.writeFile(...given);
  };
  const open: typeof real.open = async (path, ...how) => {
    if (String(path).endsWith("1.chain")) {
      held.readers += 1;
      await held.reading;
    }
    return real.open(path, ...how);
  };
  const utimes: typeof real.utimes = async (...given) => {
    if (held.isAnothers) throw Object.assign(new Error("not the owner"), { code: "EPERM" });
    return real.utimes(...given);
  };
  return { ...real, rm, writeFile, open, utimes };
});

const { setTimeout } = globalThis;
let server: Awaited<ReturnType<typeof openServer>>;
afterEach(async () => {
  vi.unstubAllGlobals();
  await server.close();
});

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
  expect(await ask("projects/deleted?all=1", "DELETE")).toMatchObject({
    deleted: 2,
    unfinished: true,
    going_on: false,
  });
  expect(await going()).toEqual([expect.stringMatching(/-howe$/)]);
  expect(await ask("projects/deleted?all=1", "DELETE")).toMatchObject({ deleted: 0, unfinished: true });
  held.name = "";
  expect(await ask("projects/deleted?all=1", "DELETE")).toMatchObject({ deleted: 0, unfinished: false });
  expect(await going()).toEqual([]);
});

test("whoever deletes is answered while years of records are read, and a document that nobody needs goes after that", async () => {
  vi.stubGlobal("setTimeout", (run: () => void, ms: number) => setTimeout(run, ms === 10_000 ? 0 : ms));
  server = await openServer();
  const library = join(server.projects, "library");
  await mkdir(library);
  const [used, unused] = ["a", "b"].map((letter) => letter.repeat(64));
  for (const document of [used, unused]) {
    await writeFile(join(library, `${document}.pdf`), "a scan");
    await utimes(join(library, `${document}.pdf`), 1, 1);
  }
  const { chain } = await ask("projects", "POST", { title: "Marsh" });
  await ask(`file?path=${chain}.history/1.chain`, "PUT", [used]);
  const { dir } = await ask("projects", "POST", { title: "Howe" });
  await ask(`file?path=${dir}/notes.json`, "PUT", [used, unused]);
  await ask(`files?dir=${dir}`, "DELETE");

  let goOn = () => {};
  held.reading = new Promise((resolve) => (goOn = resolve));
  expect(await ask("projects/deleted?all=1", "DELETE")).toMatchObject({ deleted: 1, unfinished: true, going_on: true });
  goOn();
  await expect.poll(() => readdir(library)).toEqual([`${used}.pdf`]);
});

test("of several who delete at once, each is told what room theirs took", async () => {
  server = await openServer();
  const names: string[] = [];
  for (const title of ["Howe", "Marsh", "Rice"]) {
    const { dir } = await ask("projects", "POST", { title });
    await ask(`file?path=${dir}/1.chain`, "PUT", []);
    names.push((await ask(`files?dir=${dir}`, "DELETE")).deleted);
  }
  let goOn = () => {};
  held.reading = new Promise((resolve) => (goOn = resolve)); // until the last two wait for the first
  const answers = names.map((name) => ask(`projects/deleted?name=${name}`, "DELETE"));
  await expect.poll(() => readdir(join(server.projects, ".forever"))).toHaveLength(3);
  goOn();
  for (const { freed } of await Promise.all(answers)) expect(freed).toBeGreaterThan(0);
});

test("a project that is deleted by mistake and restored while others are read keeps its documents", async () => {
  server = await openServer();
  const document = `${"a".repeat(64)}.pdf`;
  await mkdir(join(server.projects, "library"));
  await writeFile(join(server.projects, "library", document), "a scan");
  await utimes(join(server.projects, "library", document), 1, 1);
  const add = async (title: string, file: string): Promise<string> => {
    const { dir } = await ask("projects", "POST", { title });
    await ask(`file?path=${dir}/${file}`, "PUT", file === "notes.json" ? [document] : []);
    return dir;
  };
  const remove = async (dir: string) => (await ask(`files?dir=${dir}`, "DELETE")).deleted;
  const howe = await add("Howe", "notes.json");
  const copy = await remove(await add("Copy", "notes.json"));
  await remove(await add("Old", "1.chain"));
  await add("Busy", "1.chain");

  held.readers = 0;
  const goOn: (() => void)[] = [];
  const hold = () => (held.reading = new Promise((resolve) => goOn.push(resolve)));
  hold();
  const deleting = ask(`projects/deleted?name=${copy}`, "DELETE");
  await expect.poll(() => held.readers).toBe(1);
  const name = await remove(howe);
  hold();
  goOn[0]!();
  await expect.poll(() => held.readers).toBe(2);
  await ask("projects/restore", "POST", { name });
  goOn[1]!();
  expect(await deleting).toMatchObject({ removed: { documents: 0 }, unfinished: false });
  expect(await readdir(join(server.projects, "library"))).toEqual([document]);
});

test.each([
  ["in the moment in which it goes", false],
  ["though another account owns its file", true],
])("a document that somebody sends again is there afterwards, %s", async (_, isAnothers) => {
  server = await openServer();
  const path = `library/${"a".repeat(64)}.pdf`;
  const send = () => ask(`file?path=/outbox/${path}`, "PUT", "a scan");
  await send();
  await utimes(join(server.projects, path), 1, 1);
  const { dir } = await ask("projects", "POST", { title: "Howe" });
  await ask(`file?path=${dir}/notes.json`, "PUT", [path]);
  await ask(`files?dir=${dir}`, "DELETE");
  let sent: Promise<unknown> = Promise.resolve();
  held.isAnothers = isAnothers;
  if (isAnothers) await send();
  held.beforeDocument = async () => {
    sent = send();
    await Promise.race([sent, new Promise((resolve) => setTimeout(resolve, 300))]);
  };
  const { removed } = await ask("projects/deleted?all=1", "DELETE");
  expect(removed.documents).toBe(isAnothers ? 0 : 1);
  await sent;
  expect(await readdir(join(server.projects, "library"))).toHaveLength(1);
});
