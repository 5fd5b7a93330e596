import { expect, test } from "vitest";
import { Chain } from "../../../chain";
import { sketch } from "../../../chain/sketch.fixture";
import type { ChainDoc, Fields } from "../../../chain/types";
import { type Outcome, outcomeOf, outcomeWords, ownerBefore } from "./outcome";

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

const HALVES = {
  a1: { shares: [{ name: "Ben Day" }, { name: "Cal Day" }] },
  a2: { instrument: { type: "Mineral deed" } },
};
const DAYS = Chain.build(
  sketch("A: 1900 Zed Roe > Ben Day and Cal Day; 1910 Cal Day > Gulf Oil Company\nB: 1905 Ash > Ann Elm", HALVES),
);

test("the owners of shares are filled in together, and no oil company", () => {
  expect(ownerBefore(DAYS, "A", "1920")).toBe("Ben Day and Cal Day");
});

test.each<[what: string, deed: Fields, words: string, vested: string]>([
  ["one owner's deed", { grantor: "Ben Day" }, "The owners from then on: Eve Poe (1/2); Cal Day (1/2)", ""],
  ["everybody's deed", { grantor: "Ben Day and Cal Day" }, "The owner from then on: Eve Poe", ""],
  ["a stranger's", { grantor: "Max Orr" }, "The owner from then on: Eve Poe", "Ben Day and Cal Day"],
  [
    "a mortgage",
    { grantor: "Ben Day", instrument: { type: "Mortgage" } },
    "The owners from then on: Ben Day (1/2); Cal Day (1/2)",
    "",
  ],
  [
    "a paper of an unknown type",
    { grantor: "Ben Day", instrument: { type: "TD" } },
    `The owners from then on: Ben Day (1/2); Cal Day (1/2). Is "TD" a deed? Corvane can't tell. Choose its kind under Instrument, or write "deed" or "notice" into its type.`,
    "",
  ],
  ["a merger", { grantor: "Ann Elm", merges: ["B"] }, "The owner from then on: Eve Poe", ""],
])("a form says what comes of %s", (_, deed, words, vested) => {
  const found = outcomeOf(DAYS, { id: "new", line: "A", date: "1920", grantee: "Eve Poe", ...deed }) as Outcome;
  expect([outcomeWords(found), found.vested]).toEqual([words, vested]);
});

test.each([
  ["Al Ash", "", true],
  ["Max Orr", "", false],
  ["Al Ash and Bo Ash", "", false],
  ["Al Ash, Trustee", ", Trustees of the Elm Trust", false],
  ["Al Ash", ", Trustee of the Ash Trust", true],
])("a form asks whether %s among Al Ash and Bo Ash%s sells a share alone: %s", (grantor, capacity, isAsked) => {
  const graph = Chain.build(sketch(`A: 1900 Zed Roe > Al Ash and Bo Ash${capacity}`));
  const found = outcomeOf(graph, { id: "new", line: "A", date: "1920", grantor, grantee: "Eve Poe" });
  expect(found?.isOneOfSeveral).toBe(isAsked);
});

test("a lot that is split off comes from all who own the land", () => {
  const made = { id: "C", from: "A" };
  const deed = { id: "new", line: "C", date: "1920", grantee: "Eve Poe" };
  const vested = (grantor: string) => outcomeOf(DAYS, { ...deed, grantor }, made)?.vested;
  expect(["Ben Day", "Ben Day and Cal Day"].map(vested)).toEqual(["Ben Day and Cal Day", ""]);
});
