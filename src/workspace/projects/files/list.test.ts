import { expect, test } from "vitest";
import { loadCorvaneProject } from "../../../store";
import { storeOf } from "../../../store/project/store.fixture";
import { zipOf } from "./dialog";
import { projectFiles } from "./list";

const [DEED, PLAN, OTHER] = ["a", "b", "c"].map((letter) => letter.repeat(64));
const JOB = "deedmaps/howe";
const MAP = `/outbox/${JOB}/howe.deedmap`;
const event = {
  id: "e1",
  date: "1949-05-02",
  grantor: "Howe",
  grantee: "Marsh / Tilley",
  instrument: { type: "Warranty Deed", book: "12", page: "34" },
  documents: [DEED, PLAN].map((sha256) => ({ sha256, path: `../../library/${sha256}.PDF` })),
};

function howeFarm() {
  const store = storeOf({
    [`${JOB}/howe.deedmap`]: { deedmap: "0.1", chain: "howe.chain", layers: [] },
    [`${JOB}/howe.chain`]: { chain: "0.11", events: [event] },
    [`${JOB}/howe.chain.history/1.chain`]: {
      events: [{ id: "e0", documents: [{ path: `../../../library/${OTHER}.pdf` }] }],
    },
    [`${JOB}/parcels.geojson`]: "parcels",
    [`${JOB}/1/Deed.pdf`]: "first",
    [`${JOB}/2/Deed.pdf`]: "second",
    ...Object.fromEntries([DEED, PLAN].map((name) => [`library/${name}.PDF`, "scan"])),
    "library/of-another-job.pdf": "not ours",
  });
  const list = async (dir: string) =>
    (await store.list(dir)).map((file) => ({ ...file, size: store.files.get(file.path)!.length }));
  return { ...store, list };
}

test("a project's files have the names of the deeds they are, and none is read to list them", async () => {
  const store = howeFarm();
  const files = await projectFiles(store, MAP);
  expect(files.map(({ kind, name, size }) => `${kind}: ${name}, ${size}`)).toEqual([
    "Deed scan: 1949-05-02 Warranty Deed Book 12 Page 34 Howe to Marsh - Tilley (2).pdf, 4",
    "Deed scan: 1949-05-02 Warranty Deed Book 12 Page 34 Howe to Marsh - Tilley.pdf, 4",
    "Document: Deed.pdf, 5",
    "Document: Deed.pdf, 6",
    "Map data: parcels.geojson, 7",
  ]);
  expect(store.reads).toEqual([MAP, `/outbox/${JOB}/howe.chain`]);
});

test("files of one name, in whatever letter case, lie side by side in the ZIP of all", async () => {
  const store = howeFarm();
  const files = (await projectFiles(store, MAP)).filter(({ name }) => name === "Deed.pdf");
  files[1]!.name = "deed.pdf";
  const entries = (await loadCorvaneProject()).zipRead(new Uint8Array(await (await zipOf(store, files)).arrayBuffer()));
  const texts = entries.map(({ name, raw }) => `${name}: ${new TextDecoder().decode(raw)}`);
  expect(texts).toEqual(["Deed.pdf: first", "deed (2).pdf: second"]);
});
