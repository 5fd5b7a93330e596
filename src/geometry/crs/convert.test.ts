import { expect, test, vi } from "vitest";
import { list } from "./catalogue";
import { combinedScale, convergence, fromGrid, loadGrids, needsGrids, pointScale, toGrid } from "./convert";
import { GRIDS } from "./shift-grid.fixture";

vi.mock(import("./tables"), async (original) => ({ ...(await original()), loadNadcon5: async () => GRIDS }));

test("every zone's origin lies at its false origin, at its own scale", () => {
  for (const { id, proj4 } of list()) {
    if (needsGrids(id) || !/\+proj=(tmerc|lcc)/.test(proj4)) continue;
    const read = (name: string) => Number(proj4.match(new RegExp(`\\+${name}=(\\S+)`))?.[1]);
    const [E, N] = toGrid(id, read("lon_0"), read("lat_0"));
    expect(E, id).toBeCloseTo(read("x_0"), 6);
    expect(N, id).toBeCloseTo(read("y_0"), 6);
    if (proj4.includes("tmerc")) expect(pointScale(id, read("lon_0"), 40), id).toBeCloseTo(read("k"), 7);
  }
});

test("grid coordinates come in the unit asked for and go back to the same place", () => {
  const meters = toGrid("EPSG:26983", -69.5, 44.5);
  const feet = toGrid("EPSG:26983", -69.5, 44.5, "ftUS");
  expect(feet[0]).toBeCloseTo((meters[0] * 3937) / 1200, 6);
  const [lon, lat] = fromGrid("EPSG:26983", ...feet, "ftUS");
  expect(lon).toBeCloseTo(-69.5, 10);
  expect(lat).toBeCloseTo(44.5, 10);
});

test("latitude and longitude have no unit, no scale and no convergence", () => {
  expect(toGrid("geo:nad83", -70, 44, "ft")).toEqual([-70, 44]);
  expect(fromGrid("geo:wgs84", -70, 44, "ft")).toEqual([-70, 44]);
  expect([pointScale("geo:nad83", -70, 44), convergence("geo:nad83", -70, 44)]).toEqual([1, 0]);
});

test("east of a zone's middle, true north lies west of grid north", () => {
  const expected = -1 * Math.sin((44.5 * Math.PI) / 180); // one degree east of the axis
  expect(convergence("EPSG:26983", -67.5, 44.5)).toBeCloseTo(expected, 3);
});

test("higher ground makes the combined scale smaller", () => {
  const { k, ef, csf } = combinedScale("EPSG:26983", -68.5, 44.5, 1000, -25);
  expect(ef).toBeCloseTo(1 - 975 / 6_378_000, 6);
  expect(csf).toBe(k * ef);
  expect(combinedScale("EPSG:26983", -68.5, 44.5).ef).toBe(1);
});

test("a system nobody knows is refused by name", () => {
  expect(() => toGrid("EPSG:1", 0, 0)).toThrow("Unknown coordinate system EPSG:1");
});

test("NAD27 zones work once their grids are loaded", async () => {
  const nebraskaNorth = "EPSG:32005";
  expect(() => toGrid(nebraskaNorth, -100, 41)).toThrow("NAD27 needs the NADCON5 grids, which aren't loaded yet.");
  expect(await loadGrids()).toBe(true);
  const [lon, lat] = fromGrid(nebraskaNorth, ...toGrid(nebraskaNorth, -100, 41, "ftUS"), "ftUS");
  expect(lon).toBeCloseTo(-100, 10);
  expect(lat).toBeCloseTo(41, 10);
  const [, onNad27] = toGrid("geo:nad27", -100, 41);
  expect((41 - onNad27) * 3600).toBeCloseTo(0.52, 3);
});
