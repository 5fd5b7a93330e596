import { expect, test } from "vitest";
import { Chain } from "../../../chain";
import type { ChainDoc } from "../../../chain/types";
import { ownerBefore, ownersBeforeEvent } from "./owner-before";

const deed = (id: string, line: string, date: string, grantee?: string, more = {}) => ({
  id,
  line,
  date,
  kind: grantee ? "deed" : "plan",
  grantor: "X",
  grantee,
  ...more,
});

const DOC: ChainDoc = {
  chain: "0.4",
  lines: [{ id: "A" }, { id: "B", from: "A" }, { id: "C" }],
  events: [
    deed("a1", "A", "1900", "Ann"),
    deed("a2", "A", "1920", "Ben"),
    deed("b1", "B", "1930", "Cyrus"),
    deed("a3", "A", "1940", "Dora"),
    deed("c1", "C", "1910", "Eve"),
    deed("a4", "A", "1950"),
    deed("a5", "A", "1960", "Finn", { merges: ["C"] }),
  ],
};
const graph = Chain.build(DOC);

test.each([
  ["A", "1899", ""],
  ["A", "1919-12-31", "Ann"],
  ["A", "1955", "Dora"], // a plan changes no owner
  ["B", "1935", "Cyrus"],
  ["B", "1929", "Ben"], // still the lot that it split from
  ["B", "1905", "Ann"],
  ["B", "soon", ""],
  ["Z", "1950", ""],
])("lot %s was held in %s by %j", (lot, date, owner) => {
  expect(ownerBefore(graph, lot, date)).toBe(owner);
});

test("who could convey by a deed of the chain", () => {
  expect(ownersBeforeEvent(graph, "b1")).toEqual(["Ben"]);
  expect(new Set(ownersBeforeEvent(graph, "a5"))).toEqual(new Set(["Dora", "Eve"]));
});
