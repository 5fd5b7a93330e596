import { expect, test } from "vitest";
import { Chain } from "../../../../chain";
import type { ChainDoc } from "../../../../chain/types";
import { type OpenProject, projectLines, taskText } from "./project-lines";

const doc = {
  chain: "0.1",
  rev: 4,
  lines: [
    { id: "L1", name: "7" },
    { id: "L2", name: "7-A", from: "L1" },
  ],
  events: [
    {
      id: "e1",
      line: "L1",
      date: "1951-06-03",
      grantor: "Howe",
      grantee: "Quist",
      status: "verified",
      instrument: { type: "warranty deed", book: "12", page: "34" },
      documents: [{ label: "Deed of 1951", path: "x.pdf" }],
    },
  ],
} as unknown as ChainDoc;
const graph = Chain.build(doc);

const EMPTY: OpenProject = {
  map: { path: "h/h.deedmap", title: "", hasLots: false },
  chain: { path: null, doc: null, graph: null },
  timeline: null,
  selected: null,
  document: null,
  job: null,
  units: { summary: "sft to 0.01", projects: "", annotate: "" },
};

test("the agent is told what is open, in one line for each thing", () => {
  const lines = projectLines({
    ...EMPTY,
    map: { path: "h/h.deedmap", title: "Howe Farm", hasLots: true },
    chain: { path: "h/h.chain", doc, graph },
    timeline: 1960,
    selected: graph.events.get("e1")!,
    document: { place: 0, pages: 2 },
    units: { summary: "sft to 0.01", projects: "US survey feet", annotate: "sft, m" },
  });
  expect(lines).toEqual([
    "Project: Howe Farm",
    "Map: h/h.deedmap",
    "Chain of title: h/h.chain (rev 4)",
    "Lots: 7, 7-A (from L1); 1 instrument",
    "Timeline at 1960-01-01: lot 7 (Quist)",
    "Selected instrument: e1, 1951-06-03, warranty deed, Howe to Quist, Book 12 Page 34, verified",
    "Open document: Deed of 1951, 2 pages",
    "Units shown: sft to 0.01 (the project's: US survey feet)",
    "Auto-annotate measurements: on. Note each measurement in the documents in every unit shown (sft, m).",
  ]);
});

test("an empty project is this job's own, and with none open one is to be made", () => {
  expect(projectLines(EMPTY)).toEqual([
    "Project: (untitled)",
    "Map: h/h.deedmap",
    "This project is empty: it is this job's project, whatever its name. Work in it; don't make another.",
    "Units shown: sft to 0.01",
  ]);
  expect(projectLines({ ...EMPTY, map: null })).toEqual([expect.stringMatching(/^No project is open: make one/)]);
});

test.each([
  [1950, "Timeline at 1950-01-01: before the first instrument"],
  [1965, "Timeline at 1965-01-01: every lot has ended"],
])("in %s no lot stands", (timeline, line) => {
  const ended = { ...doc, lines: doc.lines.map((lot) => ({ ...lot, ended: { date: "1960" } })) };
  const chain = { path: null, doc: null, graph: Chain.build(ended) };
  expect(projectLines({ ...EMPTY, chain, timeline })).toContain(line);
});

const GREETING = "Merro, here's a task in this Corvane project.";

test.each([
  ["Look", "", `${GREETING}\nTask: Look\n\nOpen in Corvane:\n- a\n\nWork in`],
  ["", "", `${GREETING}\n\nOpen in Corvane:\n- a\n\nWork in`],
  ["", "now", `${GREETING}\n\nTask: now\n\nOpen in Corvane:\n- a\n\nWork in`],
  ["Look", "now", `${GREETING}\nTask: Look\nAlso: now\n\nOpen in Corvane:\n- a\n\nWork in`],
])("a task's message: %j and %j", (task, extra, begins) => {
  const { text, shown } = taskText(task, extra, ["a"]);
  expect(text.slice(0, begins.length)).toBe(begins);
  expect(shown).toBe(begins.slice(0, begins.indexOf("Open in")).replace(/\n+/g, "\n").trim());
});
