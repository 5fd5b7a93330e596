import { expect, test } from "vitest";
import { sketch } from "../../sketch.fixture";
import type { Fields } from "../../types";
import { build } from "../graph";
import { INSTRUMENT_CODES, instrumentCode } from "../instrument-codes";
import { grantorOf, partyNode, vestedOwners } from "./owners";

const SHARES = { shares: [{ name: "Ann Roe" }, { name: "Ben Roe" }, { name: "Cy Roe" }] };

test.each<[string, string, string, Record<string, Fields>, string[]]>([
  ["a lot's first deed", "A: 1900 Roe > Day", "a1", {}, []],
  ["the next deed", "A: 1900 Roe > Day; 1910 Day > Fry", "a2", {}, ["a1 Day"]],
  ["a split lot's first deed", "A: 1900 Roe > Day; 1920 Day > Elm\nB from A: 1910 Day > Fry", "b1", {}, ["a1 Day"]],
  [
    "a merger",
    "A: 1900 Roe > Day; 1910 Day > Fry\nB: 1905 Ash > Elm; 1911 Elm > Oak",
    "a2",
    { a2: { merges: ["B"] } },
    ["a1 Day", "b1 Elm"],
  ],
  [
    "a deed by every holder of a share",
    "A: 1900 Roe > them; 1905 Ben Roe > Elm; 1910 Town > Fry",
    "a3",
    { a1: SHARES },
    ["a2 Ann Roe, Elm and Cy Roe", "a1 Ann Roe", "a2 Elm", "a1 Cy Roe"],
  ],
  [
    "two shares conveyed together",
    "A: 1900 Roe > them; 1910 Ann Roe and Ben Roe > Fry",
    "a2",
    { a1: SHARES },
    ["a1 Ann Roe and Ben Roe", "a1 Ann Roe", "a1 Ben Roe"],
  ],
  [
    "the next deed of a share",
    "A: 1900 Roe > them; 1905 Ben Roe > Elm; 1906 Cy Roe > Oak; 1910 Elm > Fry",
    "a4",
    { a1: SHARES },
    ["a2 Elm"],
  ],
])("who could convey by %s", (_, chain, id, more, owners) => {
  const graph = build(sketch(chain, more));
  const found = vestedOwners(graph, graph.events.get(id)!);
  expect(found.map(({ node, name }) => `${node.replace("after:", "")} ${name}`)).toEqual(owners);
});

test("a grantor is the owner of that name, else whoever held the land", () => {
  const chain = "A: 1900 Roe > Day; 1910 Elm > Fry; 1920 Oak > Ash\nB: 1905 Ash > Elm";
  const graph = build(sketch(chain, { a2: { merges: ["B"] } }));
  const names = ["a1", "a2", "a3"].map((id) => grantorOf(graph, graph.events.get(id)!)?.name);
  expect(names).toEqual([undefined, "Elm", "Fry"]);
  const nodes = [
    partyNode(graph, "a1", "grantor"),
    partyNode(graph, "a2", "grantor"),
    partyNode(graph, "a2", "grantee"),
  ];
  expect(nodes).toEqual(["before:a1", "after:b1", "after:a2"]);
  expect([partyNode(graph, "a1", "heir"), partyNode(graph, "z9", "grantee")]).toEqual([null, null]);
});

test("each code's own label reads back as that code", () => {
  for (const { code, label, kind } of INSTRUMENT_CODES) {
    expect(instrumentCode({ kind, instrument: { type: label.replace(/ \(.*/, "") } }).code).toBe(code);
  }
});

test.each([
  ["Mortgage foreclosure deed", "deed", "M", "Mortgage"],
  ["Collector's deed for taxes", "deed", "", "Collector's deed for taxes"],
  [undefined, undefined, "", "Deed (type not recorded)"],
  [undefined, "other", "", "other"],
  ["Deed", "tax", "TAX", "Tax deed"],
  ["Federal tax lien", "deed", "", "Federal tax lien"],
  ["Non-warranty deed", "deed", "", "Non-warranty deed"],
  ["SPEC WARR DEED", "deed", "W", "Warranty deed"],
  ["Quitclaim deed without covenant", "deed", "QC", "Quitclaim deed"],
])("an instrument of type %s and kind %s has code %j", (type, kind, code, label) => {
  expect(instrumentCode({ kind, instrument: { type } })).toEqual({ code, label });
});
