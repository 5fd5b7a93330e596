import { describe, expect, test } from "vitest";
import { exportScrubber } from "./scrub";
import { exportChain, exportMap } from "./whitelist";

const scrub = exportScrubber();
const event = (fields: object) => ({ events: [{ id: "d1", ...fields }] });

test("a chain keeps what its format knows, in its order, and every other value is counted", () => {
  const known = {
    chain: "0.15",
    rev: 4,
    revisions: [],
    events: [
      {
        interest: "Half to /home/ann/x",
        placed: { basis: "same as", quote: "see /home/ann/x", same_as: "d0" },
        draw: { same_as: "d0" },
        whole: true,
        instrument: { book: "3" },
        shares: [{ name: "Howe", share: "1/2" }],
        id: "d1",
      },
    ],
    title: "Howe",
  };
  const chain = {
    ...known,
    revisions: [{ rev: 4 }],
    asides: [{}],
    $schema: "x",
    toString: "x",
    events: [{ ...known.events[0], later: {}, grantor: { name: "x" }, note_by: { ABCDEF12: "x", abc: "x" } }],
  };
  const exported = exportChain(chain, scrub);
  expect(JSON.stringify(exported)).toBe(JSON.stringify(known));
  expect(exported.dropped).toBe(6);
});

describe("a path", () => {
  const gathered = ["deedmaps/job/plans/a.png", "library/x.pdf"];
  const given = {
    zdir: "deedmaps/job",
    zipFor: (path: string) => (path.startsWith("/outbox/") ? path.slice("/outbox/".length) : null),
    has: (path: string) => gathered.includes(path),
  };
  test.each([
    ["plans/../plans/./a.png", "plans/a.png", []],
    ["/outbox/library/x.pdf", "../../library/x.pdf", []],
    ["plans\\ann@howe.example.png", "", []],
    ["plans/j-0123abcd gone.png", "plans/ gone.png", []],
    ["../other/secret.png", "secret.png", ["secret.png"]],
    ["C:\\Users\\ann\\b.png", "b.png", ["b.png"]],
    ["file:///home/ann", "", []],
    ["https://ann:pw@tiles.example/{z}?token=1", "https://tiles.example/{z}", []],
  ])("%s goes as %j", (src, shown, outside) => {
    const exported = exportMap({ layers: [{ src }] }, scrub, given);
    expect([exported.layers[0].src, exported.outside]).toEqual([shown, outside]);
  });

  test("without a package goes as it is, or by its name", () => {
    const layers = [{ src: "plans/a.png" }, { src: "/home/ann/scans/a.png" }];
    expect(exportMap({ layers }, scrub).layers).toEqual([{ src: "plans/a.png" }, { src: "a.png" }]);
  });
});

test.each([
  ["https://deeds.example/a?token=1&at=/home/ann/x", "https://deeds.example/a?at=/home/ann/x"],
  ["/home/ann/scans/will.pdf", "will.pdf"],
  ["C:\\scans\\my will.pdf", "my will.pdf"],
  ["/s/ John Howe, Book 12/34", "/s/ John Howe, Book 12/34"],
  ["Told by ann@howe.example", "Told by "],
])("a deed's source %s goes as %s", (source, shown) => {
  expect(exportChain(event({ sources: [source] }), scrub).events[0].sources).toEqual([shown]);
});

test.each([
  ["Hancock County Registry, Book 12/34", "Hancock County Registry, Book 12/34"],
  ["Scanned as /home/ann/scans/will.pdf", "Scanned as will.pdf"],
  ["//{s}.tiles.example/{z}/{x}/{y}.png?token=1", "//{s}.tiles.example/{z}/{x}/{y}.png"],
  ["//10.0.0.5/{z}/{x}/{y}.png", "//10.0.0.5/{z}/{x}/{y}.png"],
  ["/tiles/{z}/{x}/{y}.png", "/tiles/{z}/{x}/{y}.png"],
  ["/home/ann/tiles/{z}/{x}/{y}.png", "{y}.png"],
  ["ag_parcel12.pdf", "ag_parcel12.pdf"],
  ["/scans/opus-4.pdf", "opus-4.pdf"],
  ["Deed ~south lot.pdf, by ann@howe.example", "Deed ~south lot.pdf, by "],
])("where a file or a basemap is from, %s, goes as %s", (url, shown) => {
  expect(exportMap({ layers: [{ url }] }, scrub).layers).toEqual([{ url: shown }]);
});

test("an id goes only in an id's shape", () => {
  const ids = ["m 1", "2024-05-06T07:08:09.123+02:00", "a/b", "a".repeat(81), 7];
  const exported = exportMap({ layers: [{ lots: [{ corners: ids }] }] }, scrub);
  expect(exported.layers[0].lots[0].corners).toEqual(["m 1", ids[1], 7]);
  expect(exported.dropped).toBe(2);
});

test("the lots left out leave the map with what was theirs alone", () => {
  const lots = [
    { line: "A", corners: ["1", "2"], assembled: { event: "d2", quote: "a" }, closure: { event: "d1" } },
    { line: "B", corners: ["2", "3"] },
  ];
  const monuments = [{ id: "1" }, { id: "2" }, { id: "3" }, { id: "4", lot: "B" }, { id: "5" }, { id: "6", lot: "B" }];
  const lines = [
    { id: "a", from: "1", to: "2" },
    { id: "b", from: "2", to: "3" },
    { id: "c", from: "1", to: "5" },
  ];
  const theirs = { lots: [lots[1]], monuments: [{ id: "3" }] };
  const map = {
    layers: [
      { type: "lots", lots, monuments, lines, tie: { corners: [{ mon: "6" }] } },
      { type: "lots", ...theirs },
      { type: "raster", src: "plan.png", ...theirs },
    ],
  };
  const context = { keepLines: new Set(["A"]), theirLines: new Set(["c"]), keepDeeds: new Set(["d1"]) };
  expect(exportMap(map, scrub, context).layers).toEqual([
    {
      type: "lots",
      lots: [{ ...lots[0], assembled: { quote: "a" } }],
      monuments: [{ id: "1" }, { id: "2" }, { id: "5" }, { id: "6" }],
      lines: [lines[0]],
      tie: { corners: [{ mon: "6" }] },
    },
    { type: "raster", src: "plan.png", lots: [], monuments: [] },
  ]);
});
