import { expect, test } from "vitest";
import { sketch } from "../sketch.fixture";
import type { ChainDoc } from "../types";
import { build } from "./graph";
import { branch, checkout, displayOrder, vestedOwners } from "./owners/owners";

const SEED = 20260105;
const ODD: readonly unknown[] = [
  null,
  [],
  {},
  { toString: 1, valueOf: 1 },
  0,
  -1.5,
  "",
  "x",
  "a1",
  "A",
  "B",
  "1900",
  true,
  [null],
  ["A", 7],
];

/** A sound chain that uses every kind of record, as its JSON text. */
const SOUND = JSON.stringify({
  ...sketch(
    `A: 1900 Roe > Ann Roe and Ben Roe; 1910 Ann Roe > Day; 1920 Day > Fry
     B from A: 1915 Ben Roe > Elm; 1930 Elm > Oak
     C: 1905 Ash > Fir`,
    {
      A: { sides: [{ street: "Elm Road", side: "east", source: "gis" }], tie: { event: "a1", why: "asked" } },
      B: { at: "a1", ended: null },
      a1: { shares: [{ name: "Ann Roe", share: "1/2" }, { name: "Ben Roe" }], old_style: { date: "1900" }, order: 1 },
      a2: { interest: { holder: "Ann Roe", share: "1/2" }, placed: { basis: "calls", quote: "north 10 rods" } },
      a3: {
        documents: [
          {
            path: "a",
            annotations: [{ id: "n1", page: 1, quote: "x", target: { kind: "name", ids: ["a1"], role: "grantor" } }],
          },
        ],
      },
      b1: {
        exceptions: [{ words: "the barn lot", settled: [{ lot: "B", status: "inside", why: "by its own words" }] }],
      },
      b2: { merges: ["C"], slips: [{ words: "north side", evidence: ["x"] }], drawings: [{ shows: [{ text: "x" }] }] },
    },
  ),
  lot_names: [{ members: ["A", "B"], name: "Farm" }],
  asides: [{ id: "s1", about: "a1" }],
  current_listings: [{ line: "A", read: "2025-01-01" }],
});

test(`no file makes the graph or its queries throw (seed ${SEED})`, () => {
  const random = randomFrom(SEED);
  for (let round = 0; round < 3000; round++) {
    const doc = JSON.parse(SOUND);
    const spoilt = [spoil(doc, random), random() < 0.5 ? spoil(doc, random) : ""].join(" ");
    try {
      ask(doc);
    } catch (error) {
      expect.fail(`${spoilt}: ${(error as Error).stack}`);
    }
  }
});

function ask(doc: ChainDoc): void {
  const graph = build(doc);
  for (const key of [1899, 1912, 2000]) checkout(graph, key);
  for (const line of graph.order) branch(graph, line, 2000);
  for (const event of graph.events.values()) vestedOwners(graph, event);
  displayOrder(graph, { runs: true });
}

/** Puts an odd value somewhere in the document, and says where. */
function spoil(doc: unknown, random: () => number): string {
  let at = doc as Record<string, unknown>;
  const path: string[] = [];
  while (true) {
    const keys = Object.keys(at);
    const key = keys[Math.floor(random() * keys.length)];
    if (key === undefined) return path.join(".");
    path.push(key);
    const inner = at[key];
    if (typeof inner === "object" && inner !== null && random() < 0.85) at = inner as Record<string, unknown>;
    else {
      at[key] = structuredClone(ODD[Math.floor(random() * ODD.length)]);
      return `${path.join(".")} = ${JSON.stringify(at[key])}`;
    }
  }
}

function randomFrom(seed: number): () => number {
  let state = seed;
  return () => (state = (state * 48271) % 2147483647) / 2147483647;
}
