import { expect, test } from "vitest";
import { sketch } from "../../sketch.fixture";
import type { ChainGraph } from "../../types";
import { build } from "../graph";
import { branch } from "./branch";
import { log } from "./history";

/** Each entry in a few words, indented by its depth. */
function logged(graph: ChainGraph, line: string): string[] {
  return log(graph, line).map((entry) => {
    const what = {
      event: () => entry.type === "event" && entry.event.id,
      merge: () => entry.type === "merge" && `+ ${entry.from} at ${entry.event}`,
      exception: () => entry.type === "exception" && `- ${entry.out} by ${entry.event.id}`,
      split: () => entry.type === "split" && `< ${entry.from} at ${entry.at}${entry.rejoins ? ", listed here" : ""}`,
      listed: () => `${entry.line} as above`,
    };
    return `${"  ".repeat(entry.depth)}${what[entry.type]()}`;
  });
}

test("a lot's chain goes on in the lot it split from, up to the deed that made it", () => {
  const graph = build(
    sketch("A: 1900 Roe > Day; 1920 Day > Fry; 1920 Day > Oak\nB from A: 1920 Fry > Poe\nC from A: 1910 Day > Elm", {
      a3: { order: 9 },
      a2: { order: 8 },
      b1: { order: 10 },
    }),
  );
  expect(logged(graph, "B")).toEqual(["b1", "< A at a2", "a2", "- C by c1", "a1"]);
  expect(logged(graph, "A")).toEqual(["- B by b1", "a3", "a2", "- C by c1", "a1"]);
});

test("a strip taken back from the lot's own source rejoins it", () => {
  const graph = build(
    sketch("A: 1900 Roe > Day\nB from A: 1910 Day > Elm; 1930 Oak > Elm\nC from A: 1920 Day > Oak", {
      b2: { merges: ["C"] },
    }),
  );
  expect(logged(graph, "B")).toEqual(["b2", "+ C at b2", "  c1", "  < A at a1, listed here", "b1", "< A at a1", "a1"]);
});

test("forty lots that each took strips of two neighbours make a list, not a flood", () => {
  const rows = Array.from({ length: 40 }, (_, at) => `L${at}: ${1800 + at} Roe > Day; ${1801 + at} Roe > Day`);
  const merges = Object.fromEntries(
    Array.from({ length: 38 }, (_, at) => [`l${at + 2}2`, { merges: [`S${at}`, `T${at}`] }]),
  );
  const strips = Array.from({ length: 38 }, (_, at) => [
    `S${at} from L${at}: ${1802 + at} Day > Fry`,
    `T${at} from L${at + 1}: ${1802 + at} Day > Fry`,
  ]);
  const entries = log(build(sketch([...rows, ...strips.flat()].join("\n"), merges)), "L39");
  expect(entries.length).toBeGreaterThan(40);
  expect(entries.length).toBeLessThan(1000);
});

test("a line the chain lacks is refused by name, or has an empty branch", () => {
  const graph = build(sketch("A: 1900 Roe > Day"));
  expect(() => log(graph, "Z")).toThrow('No line "Z".');
  expect(branch(graph, "Z", 2000)).toEqual({ segs: [], events: new Set() });
});

test("a lot's branch holds its own deeds, its source's up to the split and its mergers'", () => {
  const graph = build(
    sketch("A: 1900 Roe > Day; 1930 Day > Fry\nB from A: 1910 Day > Elm; 1920 Oak > Elm\nC: 1905 Ash > Oak", {
      b2: { merges: ["C"] },
    }),
  );
  expect([...branch(graph, "B", 1925).events]).toEqual(["b1", "b2", "c1", "a1"]);
  expect(branch(graph, "B", 1915).segs).toEqual([
    { line: "B", until: 1915, child: false },
    { line: "B", split: true },
    { line: "A", until: 1910, child: true },
  ]);
});
