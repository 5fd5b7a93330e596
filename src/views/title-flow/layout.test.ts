import { expect, test } from "vitest";
import type { DrawnSheet } from "./context";
import { joinsOf, orthogonal } from "./joins";
import { bracket, type Offsets, type SheetBox } from "./layout";

/** "A < A2 B C": sheets 640 by 200 above A, in that order. */
function boxes(...rows: string[]): SheetBox[] {
  const made = new Map<string, SheetBox>();
  const box = (id: string, below: string | null) => {
    const one = made.get(id) ?? { id, w: 640, h: 200, below, above: [] };
    made.set(id, one);
    return one;
  };
  for (const row of rows) {
    const [id, ...above] = row.split(/[ <]+/) as [string, ...string[]];
    Object.assign(box(id, null), { above });
    for (const one of above) box(one, id);
  }
  return [...made.values()];
}

const place = (rows: string[], moved?: Offsets) => {
  const { places, shift } = bracket(boxes(...rows), moved);
  return { shift, at: (id: string) => [places.get(id)!.x, places.get(id)!.y] };
};

test("a single sheet stands at the margin, its corner on a dot", () => {
  const { at, shift } = place(["A"]);
  expect(at("A")).toEqual([45, 63]);
  expect(shift).toEqual({ x: 0, y: 54 });
});

test("the lot that carries on stands straight above, the lots split off to its right, each clear of what stands over it", () => {
  const { at } = place(["A < A2 B C", "B < B2 D"]);
  const [x] = at("A") as [number, number];
  expect(at("A2")[0]).toBe(x);
  expect(at("B")[0]).toBe(at("B2")[0]);
  expect(at("C")[0]! - at("D")[0]!).toBeGreaterThanOrEqual(640 + 72 - 18);
  expect(at("A")[1]! - at("A2")[1]!).toBeGreaterThanOrEqual(200 + 64 - 18);
});

test("a sheet carried past the margin shifts the field by whole squares, so the dots stay under the sheets", () => {
  const before = place(["A < A2 B"]);
  const after = place(["A < A2 B"], new Map([["A2", [-180, -90]]]));
  expect(after.shift).toEqual({ x: before.shift.x + 180, y: before.shift.y + 90 });
  expect(after.at("A")).toEqual([before.at("A")[0]! + 180, before.at("A")[1]! + 90]);
  expect(after.at("A2")).toEqual(before.at("A2"));
});

test("a title thousands of sheets high is laid out", () => {
  const tower = Array.from({ length: 20_000 }, (_, at) => `s${at} < s${at + 1}`);
  expect(place(tower).at("s20000")[1]).toBe(63);
});

function drawn(id: string, x: number, y: number, above: DrawnSheet[] = []): DrawnSheet {
  const box = { x, y, w: 640, h: 200, graphLeft: 276, graphW: 34, inset: 1 };
  return { sh: { id, line: id, into: null }, above, ...box } as unknown as DrawnSheet;
}

test("a sheet straight above is joined by a straight line, one moved below by a line around both", () => {
  const d = (above: DrawnSheet) => joinsOf([drawn("A", 45, 405, [above])])[1]!.d.join("");
  expect(d(drawn("B", 45, 135))).toBe("M339 335V405");
  const around = d(drawn("B", 765, 801));
  const xs = [...around.matchAll(/[ML](\S+) /g)].map(([, x]) => Number(x));
  expect(Math.max(...xs)).toBe(765 + 640 + 36);
  expect(around).toMatch(/L339 373$/); // into the lower sheet from above
});

test("corners are rounded as far as the way is long enough", () => {
  const path = orthogonal([
    [0, 0],
    [null, 10],
    [100, null],
  ]);
  expect(path).toBe("M0 0L0 5Q0 10 5 10L100 10");
});
