/*
 * Checks NAD27 shifts on small made-up grids, then how the grids are loaded, and last a published
 * position on the real grids where those can be had. The made-up shifts are quadratic in longitude
 * and latitude, so the interpolation must return them exactly between nodes too, up to rounding.
 */
import { describe, expect, test } from "vitest";
import { createGridStore, decodeGrids, from27, to27 } from "./nad27";
import { bentShift, GRIDS, shiftGrid } from "./shift-grid.fixture";
import { loadNadcon5 } from "./tables";

const grids = decodeGrids(GRIDS);

test.each([
  ["between nodes", -99.87, 41.13],
  ["in the grid's corner", -109.9, 49.95],
])("a shift is read %s", (_, lon, lat) => {
  const { dlat, dlon } = bentShift(lon, lat);
  const [x, y] = from27(grids, lon, lat);
  expect((x - lon) * 3600).toBeCloseTo(dlon, 5);
  expect((y - lat) * 3600).toBeCloseTo(dlat, 5);
});

test("moving to NAD27 and back ends where it began, on both sides of the 180th meridian", () => {
  // The last two places lie on either side of the 180th meridian but in one grid, which runs from
  // 172 to 192: there -170.2 counts as 189.8.
  for (const [lon, lat] of [
    [-99.87, 41.13],
    [179.3, 52],
    [-170.2, 52],
  ] as const) {
    const [x, y] = to27(grids, ...from27(grids, lon, lat));
    expect(x).toBeCloseTo(lon, 11);
    expect(y).toBeCloseTo(lat, 11);
  }
});

test("a place just past the edge moves to NAD27, but not from it", () => {
  // The grid ends at 50° north. 50.001 is within the margin of 0.002° and gets the shift of the
  // edge; 50.003 is not.
  expect(to27(grids, -100, 50.001)[1]).toBeCloseTo(50.001 - bentShift(-100, 50).dlat / 3600, 8);
  expect(() => from27(grids, -100, 50.001)).toThrow("That place is outside NADCON5's NAD27 grids");
  expect(() => to27(grids, -100, 50.003)).toThrow("That place is outside NADCON5's NAD27 grids");
});

test("a grid without data at a place leaves it to the next grid", () => {
  const empty = shiftGrid(-110, 50, 0.5, 41, 41, () => ({ dlat: -9999, dlon: 0 }));
  const [lon] = from27(decodeGrids({ conus: empty, alaska: GRIDS.conus }), -100, 40);
  expect((lon + 100) * 3600).toBeCloseTo(-1.5, 5);
});

describe("loading the grids", () => {
  test("everybody who waits shares one load, and a failed one is tried again", async () => {
    const answers = [Promise.reject(new Error("offline")), Promise.resolve(GRIDS)];
    answers[0]!.catch(() => {});
    const store = createGridStore(() => answers.shift()!);
    // Two fetches would have used up both answers, and the second load would have said true.
    expect(await Promise.all([store.load(), store.load()])).toEqual([false, false]);
    expect(() => store.grids()).toThrow("NAD27 needs the NADCON5 grids, which aren't loaded yet.");
    expect(await store.load()).toBe(true);
    expect(store.ready()).toBe(true);
  });

  test("a copy built without them doesn't ask again", async () => {
    let loads = 0;
    // Resolves to undefined, which means no grids. Unlike a failure, that answer is kept.
    const store = createGridStore(async () => void loads++);
    expect([await store.load(), await store.load(), loads]).toEqual([false, false, 1]);
  });
});

const real = await loadNadcon5();

test.skipIf(!real)("Meades Ranch, where NAD27 began, moves as its published positions do", () => {
  const [lon, lat] = [-98.5421666, 39.2240867];
  const [x, y] = from27(decodeGrids(real!), lon, lat);
  expect((y - lat) * 3600).toBeCloseTo(0.035, 2);
  expect((x - lon) * 3600).toBeCloseTo(-1.242, 2);
});
