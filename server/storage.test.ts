import { afterEach, beforeEach, describe, expect, test } from "vitest";
import type { ApiOptions } from "../src/store";
import { type Opened, openPageStore } from "../src/store/pages.fixture";
import { openServerStore } from "./stores.fixture";

const MAP = "/outbox/deedmaps/howe-farm/howe-farm.deedmap";
const CHAIN = "/outbox/deedmaps/howe-farm/howe-farm.chain";
const at = (route: string, path: string, more = "") => `${route}?path=${encodeURIComponent(path)}${more}`;
const put = (json: unknown): ApiOptions => ({ method: "PUT", json });
const post = (json: unknown): ApiOptions => ({ method: "POST", json });
const bytes = (text: string, method = "PUT"): ApiOptions => ({ method, body: new Blob([text]) });
const map = (...layers: object[]) => ({ deedmap: "0.1", title: "Howe Farm", layers });

describe.each([
  ["the page's store", openPageStore],
  ["the firm's server", openServerStore],
])("%s", (_, open) => {
  let opened: Opened;
  const ask = (path: string, options?: ApiOptions) => opened.store.apiJSON(path, options);

  beforeEach(async () => {
    opened = await open();
    await ask("projects", post({ title: "Howe Farm" }));
  });
  afterEach(() => opened.close());

  test("a new project has a map and a chain of its own, and is listed", async () => {
    expect(await ask("projects", post({ title: " Howe Fârm! " }))).toEqual({
      dir: "/outbox/deedmaps/howe-farm-2",
      map: "/outbox/deedmaps/howe-farm-2/howe-farm-2.deedmap",
      chain: "/outbox/deedmaps/howe-farm-2/howe-farm-2.chain",
    });
    expect((await ask("projects", post({ title: "家" }))).dir).toBe("/outbox/deedmaps/project");
    const { projects } = await ask("projects");
    expect(projects.map(({ title }: { title: string }) => title)).toEqual(["家", "Howe Fârm!", "Howe Farm"]);
    expect(projects[2]).toMatchObject({ map: MAP, chain: CHAIN, layers: 0, instruments: 0 });
  });

  test.each([
    ["deedmap", MAP, map(), "The map changed since you opened it."],
    [
      "chain",
      CHAIN,
      { chain: "0.1", title: "Howe Farm", rev: 0, lines: [], events: [], revisions: [] },
      "The chain changed since you opened it.",
    ],
  ])("a %s is saved only over the one that was read", async (route, path, doc, changed) => {
    const { mtime } = await ask(at(route, path));
    const saved = await ask(at(route, path), put({ doc, base_mtime: mtime }));
    expect(saved.mtime).toBeGreaterThan(mtime);
    expect(await ask(at(route, path))).toMatchObject({ doc, mtime: saved.mtime, writable: true });

    const late = put({ doc: { ...doc, title: "late" }, base_mtime: mtime });
    await expect(ask(at(route, path), late)).rejects.toMatchObject({ status: 409, message: changed });
    expect(await ask(at(route, path), { ...late, allow409: true })).toEqual({ error: changed, mtime: saved.mtime });
    expect((await ask(at(route, path))).doc).toEqual(doc);
  });

  test("of a hundred saves at once on one modified time, from two pages, one is kept", async () => {
    const { mtime } = await ask(at("deedmap", MAP, "&meta=1"));
    const pages = [opened.store, await opened.again()];
    const saves = Array.from({ length: 100 }, (_, i) =>
      pages[i % 2]!.api(at("deedmap", MAP), {
        ...put({ doc: { ...map(), title: `save ${i}` }, base_mtime: mtime }),
        allow409: true,
      }),
    );
    const statuses = (await Promise.all(saves)).map(({ status }) => status);
    expect(statuses.filter((status) => status === 409)).toHaveLength(99);
    expect((await ask(at("deedmap", MAP))).doc.title).toBe(`save ${statuses.indexOf(200)}`);
  });

  test("files dropped at once under one name are all kept", async () => {
    const pages = [opened.store, await opened.again()];
    const upload = at("deedmap/upload", MAP, "&name=C:\\scans\\Plân.PDF");
    const answers = await Promise.all(
      Array.from({ length: 6 }, (_, i) => pages[i % 2]!.apiJSON(upload, bytes(`${i}`, "POST"))),
    );
    const names = answers.map(({ src }) => src).sort();
    expect(names).toEqual(["Plan-2.pdf", "Plan-3.pdf", "Plan-4.pdf", "Plan-5.pdf", "Plan-6.pdf", "Plan.PDF"]);
    const kept = await Promise.all(answers.map(async ({ file }) => (await fetch(file.url)).text()));
    expect(kept).toEqual(["0", "1", "2", "3", "4", "5"]);
    const inCapitals = at("deedmap/upload", MAP, "&name=PLAN.pdf"); // a Mac and Windows take that for "Plan.PDF"
    expect((await ask(inCapitals, bytes("6", "POST"))).src).toBe("PLAN-7.pdf");
  });

  test("a map gives links to its layers' files, and a DWG's drawing only while it is up to date", async () => {
    const dir = "/outbox/deedmaps/howe-farm";
    await ask(at("file", `${dir}/old.dwg.dxf`), bytes("stale"));
    for (const name of ["plan.pdf", "old.dwg", "new.dwg", "new.dwg.dxf"]) {
      await ask(at("file", `${dir}/${name}`), bytes(name));
    }
    const sources = ["plan.pdf", "old.dwg", "new.dwg", "gone.pdf", { toString: 1 }];
    const layers = sources.map((src, i) => ({ id: `L${i}`, type: "cad", src }));
    await ask(at("deedmap", MAP), put({ doc: map(...layers) }));
    const { files } = await ask(at("deedmap", MAP));
    expect(files).toMatchObject({
      L0: { name: "plan.pdf", mime: "application/pdf" },
      L1: { converted: null },
      L3: null,
    });
    expect(await (await fetch(files.L2.converted.url)).text()).toBe("new.dwg.dxf");
  });

  test("a plan is found as a Mac finds it, where a map from there writes its accents another way, and none in its place", async () => {
    const dir = "/outbox/deedmaps/howe-farm";
    await ask(at("file", `${dir}/Scans/Mu\u0308ller.PDF`), bytes("plan"));
    await ask(
      at("deedmap", MAP),
      put({
        doc: map(
          { id: "L0", type: "raster", src: "Scans/Müller.PDF" },
          { id: "L1", type: "raster", src: "scans/Müller.PDF" },
        ),
      }),
    );
    const { files } = await ask(at("deedmap", MAP));
    expect(await (await fetch(files.L0.url)).text()).toBe("plan");
    expect(files.L1).toBeNull();
  });

  test("a document in the library keeps its first bytes", async () => {
    const path = "/outbox/library/ab12.pdf";
    await ask(at("file", path), bytes("first"));
    expect(await ask(at("file", path), bytes("second"))).toEqual({ ok: true, path, existed: true });
    const answer = await opened.store.api(at("file", path));
    expect([answer.headers.get("Content-Type"), await answer.text()]).toEqual(["application/pdf", "first"]);
  });

  test("files are listed by path, and found under the words they were asked by", async () => {
    for (const name of ["b.txt", "a/z.txt", ".corvane/view.json"]) {
      await ask(at("file", `/outbox/deedmaps/howe-farm/${name}`), bytes(name));
    }
    const { files } = await ask("files/list?dir=deedmaps/howe-farm");
    expect(files.map(({ path }: { path: string }) => path.slice("/outbox/deedmaps/howe-farm/".length))).toEqual([
      ".corvane/view.json",
      "a/z.txt",
      "b.txt",
      "howe-farm.chain",
      "howe-farm.deedmap",
    ]);
    const asked = [
      "/outbox/x/../deedmaps/howe-farm/b.txt",
      "/gone",
      `/outbox/${"x".repeat(300)}`,
      ...Array(250).fill("/many"),
    ];
    const found = await ask("files/resolve", post({ paths: asked }));
    expect(found.files).toMatchObject({ [asked[0]]: { name: "b.txt", size: 5 }, "/gone": null, [asked[2]]: null });
  });

  test("a project of a newer version is read and not changed", async () => {
    await ask(at("file", "/outbox/deedmaps/howe-farm/.corvane/project.json"), bytes('{"corvane_project":"1.0"}'));
    const { writable, mtime } = await ask(at("deedmap", MAP));
    expect(writable).toBe(false);
    const save = ask(at("deedmap", MAP), put({ doc: map(), base_mtime: mtime }));
    await expect(save).rejects.toMatchObject({ status: 409, message: expect.stringContaining("newer version") });
  });

  test("a deleted project is gone from the list, and a damaged map keeps nothing from being listed", async () => {
    const { dir } = await ask("projects", post({ title: "Old" }));
    await ask(at("file", MAP), bytes("{"));
    await ask(`files?dir=${dir}`, { method: "DELETE" });
    expect((await ask("projects")).projects).toMatchObject([{ title: "howe-farm", layers: 0 }]);
    expect((await ask("deedmaps")).maps).toMatchObject([{ title: "howe-farm.deedmap (unreadable)", layers: 0 }]);
  });

  const locked = { id: "a", type: "cad", locked: true };
  const REFUSED: [string, ApiOptions | undefined, number, string][] = [
    [at("deedmap", "/outbox/none.deedmap"), undefined, 404, "That DeedMap file does not exist."],
    [at("deedmap", MAP), put({ doc: {} }), 400, 'Not a DeedMap document (needs "deedmap": "0.1").'],
    [at("deedmap", MAP), put({ doc: { deedmap: "0.1" } }), 400, '"layers" must be a list.'],
    [
      at("deedmap", MAP),
      put({ doc: map({ id: "a b" }) }),
      400,
      "Every layer needs an id made of letters, digits, - or _.",
    ],
    [at("deedmap", MAP), put({ doc: map({ id: "a" }) }), 400, 'Layer "a" has no type.'],
    [at("deedmap", MAP), put({ doc: map(locked) }), 400, 'Layer "a" is locked but has no placement.'],
    [at("chain", CHAIN), put({ doc: {} }), 400, "Not saved: "],
    [
      at("chain", "/outbox/x/../deedmaps/howe-farm/howe-farm.chain"),
      undefined,
      404,
      "That chain of title does not exist.",
    ],
    [at("deedmap/upload", MAP, "&name=a.exe"), bytes("x", "POST"), 400, "DeedMap layers can be"],
    [at("deedmap/upload", MAP, "&name=a.pdf"), bytes("", "POST"), 400, "empty upload"],
    [at("deedmap/convert", "/outbox/a.dwg"), post({}), 501, "Corvane can't read DWG files yet"],
    [at("file", "/outbox/none.pdf"), undefined, 404, "No such file."],
    [at("file", "/outbox/../etc/passwd"), bytes("x"), 403, "Files can only be written inside the outbox folder."],
    [at("file", "/outbox/a\n.pdf"), bytes("x"), 400, "A file name can't contain control characters."],
    [at("file", `/outbox/${"é".repeat(128)}`), bytes("x"), 400, "That file name is too long."],
    [at("file", "/outbox/deedmaps/job/.trash/a.pdf"), bytes("x"), 403, "Files can't be written into hidden folders."],
    [at("file", "/outbox/.x"), bytes("x"), 403, "Files can't be written into hidden folders."],
    ["files/list?dir=/merro-copy", undefined, 403, "That folder is outside the shared folders."],
    ["files?dir=/outbox/deedmaps", { method: "DELETE" }, 403, "Only a project folder can be deleted."],
    ["files?dir=/outbox/deedmaps/none", { method: "DELETE" }, 404, "That project folder doesn't exist."],
    ["files/resolve", post({}), 400, "paths must be a list"],
    ["deedmaps", post({ title: { toString: 1 } }), 400, '"title" must be text.'],
    ["files/resolve", post({ paths: [{ toString: 1 }] }), 400, '"path" must be text.'],
    [at("deedmap", MAP), put({ doc: map(), base_mtime: { toString: 1 } }), 400, '"base_mtime" must be text.'],
    [at("deedmap", MAP), put({ doc: map({ id: { toString: 1 } }) }), 400, "Every layer needs an id"],
    ["deedmaps", { method: "POST", body: "[1]" }, 400, "The request body must be a JSON object."],
    ["deedmaps", { method: "POST", body: "{" }, 400, "The request body isn't valid JSON."],
    ["weather", undefined, 404, "Not available in Corvane yet: GET weather"],
  ];

  test("what can't be done is refused in the same words", async () => {
    for (const [path, options, status, words] of REFUSED) {
      const error = await ask(path, options).then(
        () => "was granted",
        (error: Error & { status?: number }) => error,
      );
      expect.soft(error, path).toMatchObject({ message: expect.stringContaining(words) });
      // A chain is checked before it is sent to a server, so that refusal has no answer and no status.
      if (!words.startsWith("Not saved")) expect.soft(error, path).toMatchObject({ status });
    }
  });
});
