import { gzipSync } from "node:zlib";
import { describe, expect, test, vi } from "vitest";
import { pack } from "./pack";
import { storeOf, type TestStore } from "./store.fixture";
import type { PackOptions } from "./types";
import { entryData, zipRead } from "./zip-read";

const MAP = "deedmaps/job/job.deedmap";
const CHAIN = "deedmaps/job/job.chain";
const deed = (id: string, ...paths: string[]) => ({ id, documents: paths.map((path) => ({ path })) });
const RECEIVED = { "deedmaps/job/.corvane/project.json": {} };

async function packed(store: TestStore, options?: PackOptions) {
  const result = await pack(store, `/outbox/${MAP}`, options);
  const entries = zipRead(result.bytes);
  const texts = new Map<string, string>();
  for (const entry of entries) texts.set(entry.name, new TextDecoder().decode(await entryData(entry)));
  const json = (path: string) => JSON.parse(texts.get(path)!);
  const roles = Object.fromEntries(result.manifest.files.map(({ path, role }) => [path, role]));
  return { ...result, texts, json, roles, names: [...texts.keys()] };
}

test("a revision that a server sends compressed is packed as it came, unless its references change", async () => {
  const events = Array(50).fill(deed("d1", "../../library/a.pdf"));
  const revisions = [{ events }, { events: [...events, deed("d2", "/outbox/library/a.pdf")] }, {}];
  const paths = revisions.map((_, at) => `${CHAIN}.history/${at}.chain`);
  const stored = revisions.map((revision, at) => [paths[at], revision]);
  const store = storeOf({
    [MAP]: { chain: "job.chain" },
    [CHAIN]: {},
    "library/a.pdf": "a",
    ...Object.fromEntries(stored),
  });
  const readGzip = async (path: string) => gzipSync((await store.read(path))!, { level: 1 });
  const { json, bytes } = await packed(Object.assign(store, { readGzip }));
  expect(paths.map(json)).toEqual([{ events }, { events: [...events, deed("d2", "../../library/a.pdf")] }, {}]);
  expect(Buffer.from(bytes).includes((await readGzip(`/outbox/${paths[0]}`)).subarray(10, -8))).toBe(true);
});

test("a chain's revisions are packed small, with few in memory, and a lost document that they all cite is looked for once", async () => {
  const events = Array.from({ length: 50 }, (_, at) => deed(`d${at}`, "../../library/gone.pdf"));
  const revisions = Array.from({ length: 20 }, (_, at) => [`${CHAIN}.history/${at}.chain`, { events, rev: at }]);
  const store = storeOf({ [MAP]: { chain: "job.chain" }, [CHAIN]: { events }, ...Object.fromEntries(revisions) });
  const done = vi.spyOn(crypto.subtle, "digest").mock.calls;
  const { read } = store;
  let asked = 0;
  let held = 0;
  store.read = (path) => {
    if (path.includes(".history/")) held = Math.max(held, ++asked - done.length);
    return read(path);
  };
  const { bytes, json } = await packed(store);
  expect(held).toBe(4);
  expect(bytes.length).toBeLessThan(10 * JSON.stringify({ events }).length);
  expect(json(`${CHAIN}.history/7.chain`)).toEqual({ events, rev: 7 });
  expect(store.reads.filter((path) => path.endsWith("gone.pdf"))).toHaveLength(1);
});

test("a project in its usual layout packs as it is, each document once", async () => {
  const map = { title: "Howe Farm", chain: "job.chain", layers: [{ id: "a", src: "plan.dwg" }] };
  const chain = { events: [deed("d1", "../../library/x.pdf"), deed("d2", "../../library/x.pdf", "deeds/y.pdf")] };
  const store = storeOf({
    [MAP]: map,
    [CHAIN]: chain,
    "deedmaps/job/job.chain.history/r1.chain": { events: [deed("d1", "../../library/old.pdf")] },
    "deedmaps/job/plan.dwg": "drawing",
    "deedmaps/job/deeds/y.pdf": "y",
    "deedmaps/job/notes.txt": "notes",
    "deedmaps/job/.hidden": "hidden",
    "library/x.pdf": "x",
    "library/old.pdf": "old",
    "library/unused.pdf": "unused",
  });
  const { names, roles, json, manifest, name } = await packed(store, { view: { timeline: 1850 }, now: 0 });
  expect(names.slice(0, 2)).toEqual(["project.json", "view.json"]);
  expect(names.slice(2)).toEqual(Object.keys(roles).sort());
  expect(roles).toEqual({
    [MAP]: "map",
    [CHAIN]: "chain",
    "deedmaps/job/job.chain.history/r1.chain": "history",
    "deedmaps/job/plan.dwg": "layer",
    "deedmaps/job/deeds/y.pdf": "document",
    "deedmaps/job/notes.txt": "file",
    "library/old.pdf": "document",
    "library/x.pdf": "document",
  });
  expect([json(MAP), json(CHAIN), json("view.json")]).toEqual([map, chain, { timeline: 1850 }]);
  expect(json("project.json")).toEqual(manifest);
  expect(name).toBe("job.corvane");
  expect(manifest).toMatchObject({
    corvane_project: "0.1",
    title: "Howe Farm",
    job: "job",
    created: "1970-01-01T00:00:00.000Z",
    app: { name: "Corvane" },
    map: MAP,
    chain: CHAIN,
    missing: [],
  });
  expect(new Set(store.reads).size, "each file is read once").toBe(store.reads.length);
});

describe("layer files from elsewhere in the store", () => {
  const map = {
    layers: [
      { id: "a", src: "../../scans/plan.dwg" },
      { id: "b", src: "/outbox/other/plan.dwg" },
      { id: "c", src: "https://tiles.example/{z}.png" },
      { id: "d", src: "../../scans/" },
      { id: "e", src: "/outbox/deedmaps/job/own.pdf" },
    ],
  };
  const contents = {
    [MAP]: map,
    "deedmaps/job/own.pdf": "own",
    "scans/plan.dwg": "1",
    "scans/plan.dwg.dxf": "1 converted",
    "other/plan.dwg": "2",
    "other/plan.dwg.dxf": "2 converted",
  };

  test("are copied in, each drawing beside its own conversion", async () => {
    const { json, texts, manifest } = await packed(storeOf(contents));
    const sources = json(MAP).layers.map((layer: { src: string }) => layer.src);
    expect(sources).toEqual([
      "linked/plan.dwg",
      "linked/plan-2.dwg",
      map.layers[2]!.src,
      map.layers[3]!.src,
      "own.pdf",
    ]);
    expect(texts.get("deedmaps/job/linked/plan-2.dwg")).toBe("2");
    expect(texts.get("deedmaps/job/linked/plan-2.dwg.dxf")).toBe("2 converted");
    expect(manifest.files.find(({ path }) => path.endsWith("plan-2.dwg"))?.from).toBe("/outbox/other/plan.dwg");
    expect(manifest.missing).toEqual([]);
  });

  test("stay out of a project that came from a project file", async () => {
    const store = storeOf({ ...contents, ...RECEIVED });
    const { manifest } = await packed(store);
    const reason = "outside the project, which came from a .corvane file";
    expect(manifest.missing).toEqual([
      { path: "plan.dwg", role: "layer", ref: "layer a", reason },
      { path: "plan.dwg", role: "layer", ref: "layer b", reason },
    ]);
    expect(store.reads.filter((path) => path.endsWith("plan.dwg"))).toEqual([]);
  });
});

describe("what the chain cites", () => {
  const withChain = (events: unknown[], others = {}) =>
    storeOf({ [MAP]: { chain: "job.chain" }, [CHAIN]: { events }, ...others });
  const outside = "outside this project and the deed library, so it was left out";

  test("from other projects and outside is never read, and named by its file name alone", async () => {
    const events = [
      { ...deed("d1", "../job2/will.pdf", "/etc/secret.pdf"), sources: ["/home/ann", "/s/ Ann Howe"] },
      deed("d2", "/etc/secret.pdf"),
    ];
    const store = withChain(events, { "deedmaps/job2/will.pdf": "theirs", "/etc/secret.pdf": "secret" });
    const { manifest, names } = await packed(store);
    expect(manifest.missing).toEqual([
      { path: "will.pdf", role: "document", ref: "event d1", reason: "in another project's folder" },
      { path: "secret.pdf", role: "document", ref: "event d1", reason: outside },
      { path: "", role: "source", ref: "event d1", reason: outside },
      { path: "secret.pdf", role: "document", ref: "event d2", reason: outside },
    ]);
    expect(names).toEqual(["project.json", CHAIN, MAP]);
    expect(store.reads).toEqual([`/outbox/${MAP}`, `/outbox/${CHAIN}`]);
  });

  test("is kept out when a link leads outside", async () => {
    const store = withChain([deed("d1", "deeds/a.pdf", "deeds/link.pdf")], {
      "deedmaps/job/deeds/a.pdf": "a",
      "deedmaps/job/deeds/link.pdf": "secret",
    });
    store.realpath = async (path) =>
      path.endsWith("link.pdf") ? "/etc/secret" : path.replace("/outbox", "/disk/outbox");
    const { manifest } = await packed(store);
    expect(manifest.missing).toEqual([{ path: "link.pdf", role: "document", ref: "event d1", reason: outside }]);
  });

  test("and can't be read is listed once", async () => {
    const { manifest } = await packed(withChain([deed("d1", "gone.pdf"), deed("d2", "gone.pdf")]));
    expect(manifest.missing).toEqual([{ path: "/outbox/deedmaps/job/gone.pdf", role: "document", ref: "event d1" }]);
  });

  test("is found again where an earlier pack on another computer put it", async () => {
    const source = "/home/ann/scans/will.pdf";
    const record = { path: "deedmaps/old/sources/will.pdf", from: source };
    const hostile = { path: "deedmaps/old/../../secret.pdf", from: "/home/ann/secret.pdf" };
    const earlier = { map: "deedmaps/old/old.deedmap", files: [record, hostile] };
    const store = withChain([{ id: "d1", sources: [source, "sources/will.pdf", hostile.from] }], {
      "deedmaps/job/.corvane/project.json": earlier,
      "deedmaps/job/sources/will.pdf": "will",
      "secret.pdf": "secret",
    });
    const { manifest } = await packed(store);
    expect(manifest.files.filter(({ role }) => role === "source")).toMatchObject([
      { path: "deedmaps/job/sources/will.pdf", from: source },
    ]);
    expect(manifest.missing).toMatchObject([{ path: "secret.pdf", role: "source" }]);
    expect(store.reads).not.toContain("/outbox/secret.pdf");
  });
});

test("a document is packed once, though a Mac's folder has its name's accent written another way", async () => {
  const [cited, listed] = ["NFC", "NFD"].map((form) => "Müller.pdf".normalize(form)) as [string, string];
  const contents = { [MAP]: { chain: "job.chain" }, [CHAIN]: { events: [deed("d1", cited)] } };
  const store = storeOf({ ...contents, [`deedmaps/job/${listed}`]: "deed" });
  const { roles, json } = await packed(store);
  expect(roles).toEqual({ [MAP]: "map", [CHAIN]: "chain", [`deedmaps/job/${listed}`]: "document" });
  expect(json(CHAIN).events).toEqual([deed("d1", listed)]);
});

test("each file has a name that Windows takes, and no Mac takes for another's", async () => {
  const names = ["Plan.pdf", "plan.pdf", "Bk 12:34.pdf", "Jones Jr./con.pdf"];
  const files = names.map((name): [string, string] => [`deedmaps/job/${name}`, name]);
  const events = names.map((name) => deed(name, name));
  const store = storeOf({ [MAP]: { chain: "job.chain" }, [CHAIN]: { events }, ...Object.fromEntries(files) });
  const { json, texts } = await packed(store);
  const cited: string[] = json(CHAIN).events.map((event: ReturnType<typeof deed>) => event.documents[0]!.path);
  expect(cited).toEqual(["Plan.pdf", "plan-2.pdf", "Bk 12_34.pdf", "Jones Jr/con_.pdf"]);
  expect(cited.map((path) => texts.get(`deedmaps/job/${path}`))).toEqual(names);
});

test("a chain kept elsewhere comes in beside the map with its history, and spares one of its name", async () => {
  const cites = { events: [deed("d1", "../library/x.pdf")] };
  const store = storeOf({
    [MAP]: { chain: "../../shared/job.chain" },
    [CHAIN]: "an unused chain",
    "shared/job.chain": cites,
    "shared/job.chain.history/r1.chain": cites,
    "library/x.pdf": "x",
  });
  const { json, texts, manifest } = await packed(store);
  expect(json(MAP).chain).toBe("job-2.chain");
  expect(texts.get(CHAIN)).toBe("an unused chain");
  for (const path of ["job-2.chain", "job-2.chain.history/r1.chain"]) {
    expect(json(`deedmaps/job/${path}`).events[0].documents[0].path).toBe("../../library/x.pdf");
  }
  expect(manifest.chain).toBe("deedmaps/job/job-2.chain");
});

test("a project packed again keeps what a newer version's package held", async () => {
  const store = storeOf({
    [MAP]: {},
    "deedmaps/job/.corvane/project.json": { later: [1], corvane_project: 0.3, title: "old", exported: {}, app: 1 },
    "deedmaps/job/.corvane/view.json": { timeline: 1900 },
    "deedmaps/job/.corvane/extra/hub/log.txt": "log",
    "deedmaps/job/.corvane/other": "other",
  });
  const { manifest, json, roles } = await packed(store, { app: { name: "Corvane", version: "2" } });
  expect(Object.keys(manifest).slice(0, 3)).toEqual(["later", "corvane_project", "title"]);
  expect(manifest).toMatchObject({ later: [1], corvane_project: "0.3", title: "job", app: { version: "2" } });
  expect(manifest).not.toHaveProperty("exported");
  expect(json("view.json")).toEqual({ timeline: 1900 });
  expect(roles).toEqual({ [MAP]: "map", "hub/log.txt": "carried" });
});

test.each(["0.0", "", "v2", 3])("a format version of %j becomes this version's", async (corvane_project) => {
  const store = storeOf({ [MAP]: {}, "deedmaps/job/.corvane/project.json": { corvane_project } });
  expect((await packed(store)).manifest.corvane_project).toBe("0.1");
});

test("a file that vanishes while the project is packed is listed missing", async () => {
  const store = storeOf({ [MAP]: { chain: "job.chain" }, [CHAIN]: {} });
  const { read } = store;
  store.read = async (path) => (path.endsWith(CHAIN) ? null : read(path));
  const { manifest, names } = await packed(store);
  expect(manifest.missing).toEqual([{ path: `/outbox/${CHAIN}`, role: "chain", ref: "folder" }]);
  expect(manifest.chain).toBeNull();
  expect(names).toEqual(["project.json", MAP]);
});

test("without a map that can be read nothing is packed", async () => {
  const path = `/outbox/${MAP}`;
  await expect(pack(storeOf(), path)).rejects.toThrow(`The project's map ${path} isn't in its folder.`);
  const broken = storeOf({ [MAP]: "{" });
  await expect(pack(broken, path)).rejects.toThrow(/^The project's map can't be read: ./);
  await expect(pack(broken, path, { finished: true })).rejects.toMatchObject({ code: "EXPORT_REFUSED" });
});
