import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import { briefKey, readBrief, sameStreetsHere, sameStreetsOf } from "./brief";

let folder: string;
let chain: string;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "brief-"));
  chain = join(folder, "job.chain");
});
afterEach(() => rmSync(folder, { recursive: true }));

const write = (name: string, value: unknown) => writeFileSync(join(folder, name), `\uFEFF${JSON.stringify(value)}`);

test("the brief beside the map is read into lot keys, orders and street pairs", () => {
  write("notes.brief", { mode: "directed" });
  expect(readBrief(chain)).toBeNull();
  write("a.deedmap.brief", {
    mode: "directed",
    lots: ["Map 31 Lot 17", "Lot 5", null],
    lots_named: ["31/17", "031 / 018-a"],
    abutters: "OFF",
    orders: [{ key: "o1", text: "x".repeat(700), lots: ["3/4"] }, "none", { status: "done" }],
    target: 5,
    same_streets: [{ streets: ["Ash Street", "Elm Road"] }],
  });
  expect(readBrief(chain)).toEqual({
    mode: "directed",
    lots: ["31/17", "31/18a"],
    abutters: "off",
    orders: [
      { key: "o1", status: "open", text: "x".repeat(600), lots: ["3/4"] },
      { key: "", status: "done", text: "", lots: [] },
    ],
    exclude: [],
    target: "",
    sameStreets: [["ash street", "elm road"]],
  });
  expect(sameStreetsHere(chain)).toEqual([["ash street", "elm road"]]);
});

test("of several briefs, the one whose map names this chain is read", () => {
  write("a.deedmap.brief", { target: "a" });
  write("b.deedmap.brief", { target: "b" });
  expect(readBrief(chain)).toBeNull();
  write("b.deedmap", { chain: "jobs\\job.chain" });
  expect(readBrief(chain)?.target).toBe("b");
  write("a.deedmap", { chain: "job.chain" });
  expect(readBrief(chain)).toBeNull();
  expect(readBrief(chain, join(folder, "a.deedmap.brief"))?.target).toBe("a");
});

test("what is no brief is none", () => {
  expect(readBrief(join(folder, "gone", "job.chain"))).toBeNull();
  write("a.deedmap.brief", []);
  expect(readBrief(chain)).toBeNull();
  writeFileSync(join(folder, "a.deedmap.brief"), "{");
  expect(readBrief(chain)).toBeNull();
});

test.each([
  [true, "on"],
  [false, "off"],
  [" ", "on"],
  [4, "on"],
  [" only the east side ", "only the east side"],
])("abutters %o read as %s", (abutters, read) => {
  write("a.deedmap.brief", { abutters });
  expect(readBrief(chain)?.abutters).toBe(read);
});

test.each([
  ["31/17 A", "31/17a"],
  ["107-A/154", "107a/154"],
  ["007/1.05", "7/1.5"],
  ["SH3-17-2", "3/17-2"],
  ["3-17", "3/17"],
  ["", null],
])("the brief's lot '%s' is keyed %s", (lot, key) => {
  expect(briefKey(lot)).toBe(key);
});

test.each([
  [["Mt. Pleasant St.", "Mount Pleasant Street"], []],
  [["Ash", "Elm Road"], []],
  [["Ash Cir.", "N. Elm Blvd"], [["ash circle", "northelm boulevard"]]],
  [["Ash Road", "Elm Road", "Oak Road"], []],
])("the streets %o are one road: %o", (streets, pairs) => {
  expect(sameStreetsOf([null, { streets }])).toEqual(pairs);
});
