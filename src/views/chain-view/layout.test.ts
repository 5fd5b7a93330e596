import { describe, expect, test } from "vitest";
import { Chain } from "../../chain";
import { sketch } from "../../chain/sketch.fixture";
import type { Fields } from "../../chain/types";
import { SLANT } from "./layout";
import { bandOf, branchOf } from "./now";
import { measureAt, pictureOf } from "./picture.fixture";

function drawn(text: string, more: Record<string, Fields> = {}, id = "B") {
  const picture = pictureOf(sketch(text, more));
  return { ...picture.lots.get(id)!, picture, at: picture.xOf };
}

describe("a lot's line toward the present", () => {
  test.each<[name: string, chain: string, year: number, px: number, more?: Record<string, Fields>]>([
    ["stops at its newest deed", "B: 1950 Roe > Day; 1960 Day > Fry", 1960, 0],
    ["ends with the lot", "B: 1950 Roe > Day", 1970, 0, { B: { ended: { date: "1970" } } }],
    [
      "leans into the lot it joined",
      "A: 1940 Poe > Day; 1970 Day > Fry\nB: 1950 Roe > Day",
      1970,
      SLANT,
      { a2: { merges: ["B"] } },
    ],
    [
      "goes on in the lot that took it whole",
      "B: 1950 Roe > Day\nC from B: 1970 Day > Fry",
      1970,
      0,
      { c1: { whole: true } },
    ],
    ["stops at its diagonal's foot", "A: 1940 Poe > Day\nB from A: 1950 Day > Fry", 1950, -SLANT],
  ])("%s", (_, chain, year, px, more) => {
    const { end, at } = drawn(chain, more);
    expect(end).toBeCloseTo(at(year) + px, 6);
  });

  test.each([
    ["reaches it on the word of a listing read today", "2020-01-01", 2020, false],
    ["stops at the day an older listing was read", "2010-01-01", 2010, true],
  ])("%s", (_, read, year, guided) => {
    const doc = sketch("B: 1950 Roe > Day");
    doc.current_listings = [{ line: "B", event: "b1", read, kind: "assessor", source: "card" }];
    const { xOf: at, edge, lots } = pictureOf(doc);
    expect(lots.get("B")).toMatchObject({ end: at(year), guide: guided ? [edge - 5, at(year)] : null });
  });
});

describe("a diagonal", () => {
  test("leans less where the next deed is near, and not at all inside land passed whole", () => {
    const near = drawn("A: 1940 Poe > Day\nB from A: 1950 Day > Fry; 1951 Fry > Roe");
    expect(near.foot).toBeCloseTo(near.at(1951), 6);
    const whole = drawn("A: 1940 Poe > Day\nB from A: 1950 Day > Fry", { b1: { whole: true } });
    expect(whole.foot).toBeCloseTo(whole.at(1950), 6);
  });

  test("never runs backwards for a lot that stood a short time", () => {
    const lot = drawn("A: 1940 Poe > Day; 1951 Day > Fry\nB from A: 1950 Day > Fry", { a2: { merges: ["B"] } });
    expect(lot.start.x - lot.foot).toBeCloseTo(lot.end - lot.joins!.x, 6);
    expect(lot.end).toBeCloseTo(lot.foot, 6);
  });
});

test("one day's deeds stand about the date, the earlier toward the past, a split's on the land it left", () => {
  const { picture, at } = drawn("A: 1940 Poe > Day; 1950 Day > Roe\nB from A: 1950 Day > Fry; 1960 Fry > Poe", {
    a2: { instrument: { book: "102", page: "9" } },
  });
  const row = picture.lots.get("A")!.y;
  const dots = new Map(
    picture.dots.map(({ event, cx, cy }) => [event.id, [Math.round(10 * (cx - at(1950))) / 10, cy]]),
  );
  expect([dots.get("a2"), dots.get("b1")]).toEqual([
    [-5.5, row],
    [5.5, row],
  ]);
  expect(dots.get("b2")![1]).toBe(picture.lots.get("B")!.y);
});

test("a lot without a deed is a stub at the present, and both it and a cut name send their words to the cards", () => {
  const { picture, end, foot, name } = drawn("A: 1940 Poe > Day\nB:", {
    A: { name: "The Long Meadow, so called, by the old cart way to the mill pond" },
  });
  expect([end - foot, name?.kind]).toEqual([-34, "empty"]);
  expect(picture.lots.get("A")!.name!.text).toMatch(/^The Long Meadow, so called.*…$/);
  expect([...picture.cut]).toEqual(["A"]);
});

test.each([
  [345, ["…Lot 17", "…Lot 18-12"]],
  [200, ["18-12", "…17"]],
  [165, ["…-12", "…17"]],
])("%d pixels wide, names that would be cut alike are told apart by their ends", (width, ends) => {
  const doc = sketch("A: 1940 Poe > Day\nB: 1940 Poe > Day", {
    A: { name: "Map 31 Lot 17" },
    B: { name: "Map 31 Lot 18-12" },
  });
  const names = [...pictureOf(doc, { width }).lots.values()].map(({ name }) => name!.text);
  expect(names.sort()).toEqual(ends);
});

test("a cut name that could be a shorter one's beside it shows its end", () => {
  const doc = sketch("A: 1940 Poe > Day\nB: 1940 Poe > Day", {
    A: { name: "Map 12 Lot 40" },
    B: { name: "Map 12 Lot 40-1" },
  });
  const { lots } = pictureOf(doc, { width: 430 });
  expect([...lots.values()].map(({ name }) => name!.text)).toEqual(["Map 12 Lot 40", "…12 Lot 40-1"]);
});

test("forty rows make the drawing taller than its stage, more so with larger text", () => {
  const doc = sketch(Array.from({ length: 40 }, (_, lot) => `L${lot}: 1950 Roe > Day`).join("\n"));
  expect([16, 20.8].map((px) => pictureOf(doc, { measure: measureAt(px) }).height)).toEqual([761, 999]);
  const alone = drawn("B: 1950 Roe > Day");
  expect([alone.y, alone.picture.rowGap]).toEqual([150, 252]);
});

test("zoomed to 1960 to 1990, only those years are ticked, and nothing covers the names", () => {
  const { years, xOf, shows } = pictureOf(sketch("A: 1950 Roe > Day"), { shown: { f0: 0.25, f1: 0.5 } });
  expect([years[0]!.year, years.at(-1)!.year]).toEqual([1960, 1988]);
  expect([2000, 1980].map((year) => shows(xOf(year)))).toEqual([false, true]);
});

test("a branch holds every deed its land came through, also when it left one lot twice", () => {
  const graph = Chain.build(
    sketch(
      `T: 1920 Poe > Day; 1950 Day > Roe; 1970 Roe > Fry
       N: 1900 Ames > Bell; 1960 Bell > Cobb
       S from N: 1940 Bell > Day
       U from N: 1965 Cobb > Roe`,
      { t2: { merges: ["S"] }, t3: { merges: ["U"] } },
    ),
  );
  const branch = branchOf(graph, "T", 2020);
  expect([...branch.events].sort()).toEqual(["n1", "n2", "s1", "t1", "t2", "t3", "u1"]);
  expect(branch.segs.filter(({ line }) => line === "N")).toHaveLength(1);
});

test("a branch's band ends where its lot's line does", () => {
  const { picture, foot, y } = drawn("A: 1940 Poe > Day\nB from A: 1950 Day > Fry");
  const graph = Chain.build(sketch("A: 1940 Poe > Day\nB from A: 1950 Day > Fry"));
  const x = Math.round(foot * 10) / 10;
  expect(bandOf(picture, branchOf(graph, "B", 2020))).toContain(`M${x} ${Math.round(y * 10) / 10}H${x}`);
});
