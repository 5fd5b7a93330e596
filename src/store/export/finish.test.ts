import { describe, expect, test } from "vitest";
import { loadChainEditing } from "../../chain";
import { sha256 } from "../project/checksums";
import { pack } from "../project/pack";
import { storeOf, type TestStore, textsIn } from "../project/store.fixture";
import type { PackOptions } from "../project/types";
import { unpack } from "../project/unpack";
import { entryData, zipRead } from "../project/zip-read";

const Chain = await loadChainEditing();

const MAP = "deedmaps/job/job.deedmap";
const CHAIN = "deedmaps/job/job.chain";

async function exported(contents: Record<string, unknown> | TestStore, options: PackOptions = {}) {
  const store = "root" in contents ? (contents as TestStore) : storeOf(contents);
  const result = await pack(store, `/outbox/${MAP}`, { ...options, finished: true });
  const texts = new Map<string, string>();
  for (const entry of zipRead(result.bytes)) texts.set(entry.name, new TextDecoder().decode(await entryData(entry)));
  const json = (path: string) => JSON.parse(texts.get(path)!);
  return { ...result, texts, json, names: [...texts.keys()], facts: result.manifest.exported! };
}

const annotation = (id: string, kind: string, ...ids: string[]) => ({ id, page: 1, quote: "a", target: { kind, ids } });
const chainOf = (events: object[], more = {}) => ({
  chain: "0.15",
  target: "A",
  lines: [
    { id: "A", name: "Lot A" },
    { id: "B", name: "Lot B" },
  ],
  events: [{ id: "d1", line: "A", date: "1850", grantor: "Howe", grantee: "Lee", ...events[0] }, ...events.slice(1)],
  ...more,
});

/** Words that no export may hold, each told from all others. */
function secrets() {
  const planted: string[] = [];
  const secret = () => {
    planted.push(`zq${planted.length}x`);
    return planted.at(-1)!;
  };
  return { planted, secret, unknown: () => ({ [secret()]: secret(), later: { deep: [secret()] } }) };
}

function projectWith({ secret, unknown }: ReturnType<typeof secrets>): Record<string, unknown> {
  const home = () => `/home/${secret()}/${secret()}`;
  const quoting = () =>
    [
      `Scanned at ${home()}/deed.pdf by ${secret()}@${secret()}.example`,
      `See https://${secret()}:${secret()}@deeds.example/x?token=${secret()}`,
      `C:\\Users\\${secret()}\\${secret()}\\a.pdf`,
    ].join("\n");
  const note = () => `${quoting()}\npassword: ${secret()}, as for other-project`;
  const theirDeed = (id: string, line: string) => ({
    id,
    line,
    date: "1850",
    grantor: secret(),
    grantee: secret(),
    notes: secret(),
    documents: [{ path: `../../library/${secret()}.pdf` }, { path: `${secret()}/gone.pdf` }],
    sources: [`${home()}/gone.pdf`],
  });
  const [lot, deed, aside] = [secret(), secret(), secret()];
  const scan = `${secret()}.pdf`;
  const event = {
    instrument: { type: "Deed", ...unknown() },
    notes: `${note()}\nMeeting ruled out: ${secret()}`,
    note_by: { [secret()]: secret() },
    grantor_note: note(),
    documents: [
      {
        path: "../../library/kept.pdf",
        source: `${home()}/scan.pdf`,
        annotations: [
          { ...annotation("n1", "parcel", lot), note: note() },
          { ...annotation("n2", "name", deed, "d1"), note: note() },
        ],
      },
      { path: `${home()}/outside.pdf`, ...unknown() },
      { path: `/home/${secret()}` },
    ],
    sources: [`${home()}/source.pdf`, `file://${home()}/source.pdf`, `\\\\${secret()}\\${secret()}\\a.pdf`, note()],
    exceptions: [{ words: "save the mill", why: quoting(), settled: [{ lot: secret(), line: lot, why: secret() }] }],
    slips: [{ words: "a", effect: note(), cured_by: deed, evidence: [{ event: deed, words: "b" }] }],
    ...unknown(),
  };
  const chain = chainOf([event, theirDeed(deed, lot)], {
    job: `${home()}/`,
    lines: [
      { id: "A", name: "Lot A", notes: note(), tie: { event: deed, why: note() }, ...unknown() },
      { id: lot, name: secret(), notes: secret() },
    ],
    asides: [theirDeed(aside, "A")],
    revisions: [{ rev: 1, summary: secret(), by: secret() }],
    searches: [
      { id: "s1", about: "d1", names: [secret()], note: secret() },
      { id: "s2", about: deed, names: ["Howe"] },
      { id: "s3", names: ["Howe"], refs: [deed], note: note(), by: `helper:${secret()}` },
    ],
    recitals: [{ id: "r1", event: deed, quote: secret() }],
    explanations: [
      { id: "x1", about: lot, note: secret() },
      { id: "x2", about: "d1", record: deed, note: note() },
    ],
    current_listings: [{ id: "c1", line: lot, owner: secret() }],
    lot_names: [{ members: [lot], name: secret() }],
    ...unknown(),
  });
  const map = {
    deedmap: "0.1",
    title: `Howe Farm, ${home()}/`,
    chain: "job.chain",
    geo: { crs: "x", note: note(), control_tie: { ngs_file: `${home()}/ngs.txt` }, ...unknown() },
    layers: [
      { id: "a", type: "raster", src: "plan.png", gis_file: `${home()}/gis.zip`, notes: note(), ...unknown() },
      { id: home(), type: "raster", src: `${home()}/gone.png` },
      {
        id: "lots",
        type: "lots",
        lots: [
          { line: "A", corners: ["m1"], notes: note() },
          { line: lot, corners: ["m2"], label: secret() },
        ],
        monuments: [
          { id: "m1", source: note() },
          { id: "m2", name: secret() },
        ],
        lines: [{ id: "l1", from: "m1", to: "m2", why: secret() }],
      },
    ],
    ...unknown(),
  };
  return {
    [MAP]: map,
    [CHAIN]: chain,
    "deedmaps/job/plan.png": "plan",
    "deedmaps/job/read me.txt": "unused",
    [`deedmaps/job/${scan}`]: secret(),
    "deedmaps/job/job.chat.jsonl": secret(),
    "deedmaps/job/job.chain.history/1.chain": chainOf([theirDeed("d1", "A")]),
    "deedmaps/job/.corvane/project.json": {
      [secret()]: secret(),
      app: { name: secret() },
      files: [{ from: secret() }],
    },
    "deedmaps/job/.corvane/view.json": unknown(),
    "deedmaps/job/.corvane/extra/hub/log.jsonl": secret(),
    "library/kept.pdf": "kept",
  };
}

test.each([undefined, "all"] as const)("nothing private leaves with an export, its notes %s", async (notes) => {
  const planting = secrets();
  const project = projectWith(planting);
  const options = {
    notes,
    otherProjects: ["other-project", "job"],
    view: { selected: planting.planted[1], timeline: 1850, ...planting.unknown() },
    app: { name: planting.secret(), version: "2" },
  };
  const { bytes, texts, json } = await exported(project, options);
  const whole = [...texts].flat().join("\n") + new TextDecoder("latin1").decode(bytes);
  expect([...planting.planted, "other-project"].filter((secret) => whole.includes(secret))).toEqual([]);
  expect(json(CHAIN).events[0]).toMatchObject({ id: "d1", grantor: "Howe" });
  expect("notes" in json(CHAIN).events[0]).toBe(notes === "all");
});

test("another project's name stays where the title or a deed says it anyway", async () => {
  const { json, facts } = await exported(
    {
      [MAP]: { title: "Wescombe Cove: Tax Map 3", chain: "job.chain" },
      [CHAIN]: chainOf([{ grantor: "Merrill Howe", notes: "Howe died in 1870, as for Howe Farm and Lee Island" }]),
      "deedmaps/job/owners.txt": "OWNER: HOWE, MERRILL",
    },
    { notes: "all", otherProjects: ["Wescombe", "howe", "Howe Farm", "Lee Island"] },
  );
  expect(json(MAP).title).toBe("Wescombe Cove: Tax Map 3");
  expect(json(CHAIN).events[0].notes).toBe("Howe died in 1870, as for another project and another project");
  expect(facts.text_files_scrubbed).toBeUndefined();
});

test("an exported chain is one that can be saved again", async () => {
  const project = projectWith(secrets());
  const { json } = await exported(project, { notes: "all" });
  const { ok, issues } = Chain.validate(json(CHAIN));
  expect(issues.filter(({ level }) => level === "error")).toEqual([]);
  expect(ok).toBe(true);
  expect(Chain.validate(project[CHAIN]).ok).toBe(true);
  expect(json(CHAIN).events[0].documents[2].path).toBe("document");
});

test("only files that the export uses or names go, and the rest is counted", async () => {
  const event = {
    notes: "See notes.txt.\nSee own.txt, job.chat.jsonl\nby hand",
    documents: [{ path: "../../library/x.pdf" }],
    sources: ["sources/will.pdf"],
  };
  const { names, facts, pruned, json, manifest, notes, name } = await exported(
    {
      [MAP]: { title: "Howe Farm", chain: "job.chain", layers: [{ id: "a", src: "plan.dwg" }] },
      [CHAIN]: chainOf([event, { id: "d2", line: "B", date: "1850", documents: [{ path: "../../library/y.pdf" }] }]),
      "deedmaps/job/job.chain.history/1.chain": "{}",
      "deedmaps/job/plan.dwg": "plan",
      "deedmaps/job/plan.dwg.dxf": "plan",
      "deedmaps/job/sources/will.pdf": "will",
      "deedmaps/job/own.txt": "Kept at /home/ann/scans/own.txt",
      "deedmaps/job/notes.txt": "12345",
      "deedmaps/job/job.chat.jsonl": "123",
      "library/x.pdf": "x",
      "library/y.pdf": "y",
    },
    { notes: [`event:d1|notes|${Chain.noteKey("See own.txt, job.chat.jsonl")}`], now: 0, view: { selected: "d1" } },
  );
  expect(names).toEqual([
    "project.json",
    "view.json",
    CHAIN,
    MAP,
    "deedmaps/job/own.txt",
    "deedmaps/job/plan.dwg",
    "deedmaps/job/plan.dwg.dxf",
    "deedmaps/job/sources/will.pdf",
    "library/x.pdf",
  ]);
  expect(pruned).toEqual([
    { path: "deedmaps/job/job.chain.history/1.chain", bytes: 2, role: "history" },
    { path: "deedmaps/job/job.chat.jsonl", bytes: 3, role: "file", held: "Merro's chat" },
    { path: "deedmaps/job/notes.txt", bytes: 5, role: "file" },
    { path: "library/y.pdf", bytes: 1, role: "document" },
  ]);
  expect(facts).toEqual({
    at: "1970-01-01T00:00:00.000Z",
    pruned: 4,
    bytes: 11,
    left_out: { lots: 1, deeds: 1, side_notes: 0, searches: 0, revisions: 0, references: 0, notes: 2 },
    text_files_scrubbed: 1,
  });
  expect(manifest).toMatchObject({ title: "Howe Farm", app: { name: "Corvane" }, chain: CHAIN, missing: [] });
  expect(json(CHAIN).events[0]).toMatchObject({ notes: "See own.txt, job.chat.jsonl", sources: ["sources/will.pdf"] });
  expect(json("view.json")).toEqual({ selected: "d1" });
  expect(notes.map(({ text }) => text)).toEqual(["See notes.txt.", "See own.txt, job.chat.jsonl", "by hand"]);
  expect(name).toBe("job-finished.corvane");
});

test("no chat and no copy of the project goes, though a deed cites it or the map names its like", async () => {
  const event = { sources: ["./job.chat.jsonl", "./job.chain.history/1.chain", "./a.corvane"] };
  const { names, pruned } = await exported({
    [MAP]: { chain: "job.chain" },
    [CHAIN]: chainOf([event]),
    "deedmaps/job/a.corvane": "",
    "deedmaps/job/backup/job.chain": "",
    "deedmaps/job/job.chain.history/1.chain": "",
    "deedmaps/job/job.chat.jsonl": "",
  });
  expect(names).toEqual(["project.json", CHAIN, MAP]);
  const copy = "a copy of a project";
  expect(pruned.map(({ held }) => held)).toEqual([copy, copy, undefined, "Merro's chat"]);
});

test("a library file whose text is scrubbed opens at the client's, by its new fingerprint", async () => {
  const drawing = {
    points: [{ id: 1, notes: "From /home/ann/scans/deed.pdf" }],
    lines: [{ call: { text: "pass: 12/34" } }],
  };
  const [note, drawn] = ["At /home/ann/scans/will.pdf", JSON.stringify(drawing)].map((text) =>
    new TextEncoder().encode(text),
  );
  const [noteIs, drawnIs] = await Promise.all([sha256(note!), sha256(drawn!)]);
  const path = `../../library/${noteIs}.txt`;
  const { bytes } = await exported({
    [MAP]: { chain: "job.chain", layers: [{ id: "a", src: `../../library/${drawnIs}.descdraw` }] },
    [CHAIN]: chainOf([{ documents: [{ path, sha256: noteIs, bytes: note!.length }] }]),
    [`library/${noteIs}.txt`]: note,
    [`library/${drawnIs}.descdraw`]: drawn,
  });
  const client = storeOf();
  expect(await unpack(client, bytes)).toMatchObject({ damaged: [], missing: [] });
  const texts = textsIn(client);
  const at = (cited: string) => texts[`/outbox/${cited.replace("../../", "")}`]!;
  const [document] = JSON.parse(texts[`/outbox/${CHAIN}`]!).events[0].documents;
  expect(at(document.path)).toBe("At will.pdf");
  expect(document).toMatchObject({ sha256: /\w{64}/.exec(document.path)![0], bytes: 11 });
  drawing.points[0]!.notes = "From deed.pdf";
  expect(JSON.parse(at(JSON.parse(texts[`/outbox/${MAP}`]!).layers[0].src))).toEqual(drawing);
});

test("a missing file is named without its folders, and never as a file that goes", async () => {
  const documents = (...paths: string[]) => ({ documents: paths.map((path) => ({ path })) });
  const { manifest, json } = await exported({
    [MAP]: { chain: "job.chain", layers: [{ id: "a", src: "plan.png" }] },
    [CHAIN]: chainOf([
      documents(
        "/scans/PLAN.png",
        "/scans/plan.png:Zone.Identifier",
        "/scans/plan.png.",
        "/home/ann",
        "deeds/gone.pdf",
        "both.pdf",
      ),
      { id: "d2", line: "B", date: "1850", ...documents("theirs.pdf") },
    ]),
    "deedmaps/job/plan.png": "plan",
  });
  const reason = "outside this project and the deed library, so it was left out";
  const ref = "event d1";
  expect(manifest.missing).toEqual([
    { path: "PLAN (missing).png", role: "document", ref, reason },
    { path: "plan (missing).png:Zone.Identifier", role: "document", ref, reason },
    { path: "plan.png (missing).", role: "document", ref, reason },
    { path: "", role: "document", ref, reason },
    { path: "deedmaps/job/deeds/gone.pdf", role: "document", ref },
    { path: "deedmaps/job/both.pdf", role: "document", ref },
  ]);
  const paths = json(CHAIN).events[0].documents.map(({ path }: { path: string }) => path);
  expect(paths).toEqual([
    "PLAN (missing).png",
    "plan (missing).png:Zone.Identifier",
    "plan.png (missing).",
    "document",
    "deeds/gone.pdf",
    "both.pdf",
  ]);
});

test("a document that is a link out of the project stays home, though the chain names it", async () => {
  const event = { documents: [{ path: "deeds/link.pdf" }] };
  const store = storeOf({
    [MAP]: { chain: "job.chain" },
    [CHAIN]: chainOf([event]),
    "deedmaps/job/deeds/link.pdf": "x",
  });
  store.realpath = async (path) => (path.endsWith("link.pdf") ? "/etc/secret" : path);
  const { names, pruned } = await exported(store);
  expect(names).toEqual(["project.json", CHAIN, MAP]);
  expect(pruned).toHaveLength(1);
});

test("a file missing from a deed that goes and one that doesn't is told by the one that goes", async () => {
  const documents = [{ path: "gone.pdf" }];
  const events = [{ documents }, { id: "d2", line: "B", date: "1850", documents }];
  const chain = chainOf(events);
  chain.events.reverse();
  const { manifest } = await exported({ [MAP]: { chain: "job.chain" }, [CHAIN]: chain });
  expect(manifest.missing).toEqual([{ path: "deedmaps/job/gone.pdf", role: "document", ref: "event d1" }]);
});

describe("no export is made", () => {
  const refusal = {
    code: "EXPORT_REFUSED",
    message: "This project couldn't be prepared for export. Nothing was saved.",
  };
  test.each<[string, Record<string, unknown>]>([
    ["of a map that is no record", { [MAP]: [] }],
    ["without the chain that the map names", { [MAP]: { chain: "job.chain" } }],
    ["with a chain of another project", { [MAP]: { chain: "../b/b.chain" }, "deedmaps/b/b.chain": {} }],
    ["of a chain that can't be read", { [MAP]: { chain: "job.chain" }, [CHAIN]: "{" }],
    ["of a chain that is no record", { [MAP]: { chain: "job.chain" }, [CHAIN]: "null" }],
  ])("%s", async (_, contents) => {
    await expect(exported(contents)).rejects.toMatchObject(refusal);
  });
});

test("a map without a chain goes with all its lots, and with the view as it stood", async () => {
  const layers = [{ id: "a", type: "lots", lots: [{ line: "B", corners: [] }] }];
  const view = { selected: "d9", timeline: 1850, map: { e: 1, n: "2", k: null, x: 4 } };
  const { json, facts, leftOut } = await exported({ [MAP]: { layers } }, { view });
  expect(json(MAP).layers).toEqual(layers);
  expect(json("view.json")).toEqual({ selected: "d9", timeline: 1850, map: { e: 1, n: 2, k: 0 } });
  expect([facts.left_out, leftOut]).toEqual([undefined, null]);
});
