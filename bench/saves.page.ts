/** Saves to the store in the page, each with its check that nobody else saved meanwhile. */
import PouchDB from "pouchdb-browser";
import { LocalApi } from "../src/store";
import { race, tell } from "./shared/figures";

const SAVES = 1000;
const PATH = "/outbox/deedmaps/job/job.deedmap";
const URL = `deedmap?path=${PATH}`;

Object.assign(globalThis, { CORVANE_BUILD: { offline: true } }); // a store of its own, and empty

/** 20 KB, and never the same twice. */
const documentOf = (save: number) => ({
  deedmap: "0.1",
  title: `Save ${save}`,
  layers: [{ id: "lots", type: "lots", notes: "The same premises. ".repeat(1070) }],
});

let { mtime } = await LocalApi.apiJSON(`file?path=${PATH}`, { method: "PUT", body: JSON.stringify(documentOf(0)) });
const pouch = new PouchDB("bench");
let { rev } = await pouch.put({ _id: "job", ...documentOf(0) });

async function ours(): Promise<void> {
  for (let save = 0; save < SAVES; save++) {
    const json = { doc: documentOf(save), base_mtime: mtime };
    ({ mtime } = await LocalApi.apiJSON(URL, { method: "PUT", json }));
  }
}

async function theirs(): Promise<void> {
  for (let save = 0; save < SAVES; save++) ({ rev } = await pouch.put({ _id: "job", _rev: rev, ...documentOf(save) }));
}

tell(`${SAVES.toLocaleString("en")} saves of 20 KB`, await race(ours, theirs, 3), "pouchdb-browser", 1);
await pouch.destroy();
document.title = "done";
