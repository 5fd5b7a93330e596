import { beforeAll, expect, describe as group, test } from "vitest";
import { answerCommand, describe, Geomag } from "./geomag";

const { declination, field, coefficientsAt } = Geomag;

test.each([
  [[90.5, 1, 1800], "that isn't a place on the map (latitude and longitude)"],
  [["", 1, 1800], "that isn't a place on the map (latitude and longitude)"],
  [[89.95, 1, "long ago"], "that isn't a year"],
  [[-89.95, 1, 1800], "at the poles, the declination means nothing"],
] as const)("%j: %s", ([lat, lon, year], error) => {
  expect(declination(lat, lon, year)).toEqual({ error });
});

test.each([
  [-9.5, 41.5, -72.25, "9°30' W, from gufm1 for 1725 at 41.50° N, 72.25° W (give or take about 1.5°)"],
  [-7.0, -0.5, 190, "7° W, from gufm1 for 1725 at 0.50° S, 190.00° E (give or take about 1.5°)"],
  [7.1, 0, 0, "7°06' E, from gufm1 for 1725 at 0.00° N, 0.00° E (give or take about 1.5°)"],
  [-0.008, 0, 0, "0°, from gufm1 for 1725 at 0.00° N, 0.00° E (give or take about 1.5°)"],
])("%d° is described", (deg, lat, lon, text) => {
  expect(describe({ deg, model: "gufm1", year: 1725.9, range: 1.5, horizontal: 20000 }, lat, lon)).toBe(text);
});

test("a dipole points the compass as a bar magnet would", () => {
  const strength = (6371.2 / Math.sqrt(40680631.59)) ** 3; // at the equator, the ground lies above the reference radius
  const { x, y, z } = field([-30000, -2000, 5000], 1, 0, 90);
  expect([x, y, z].map((part) => part / strength)).toEqual([
    expect.closeTo(30000, 4),
    expect.closeTo(-2000, 4),
    expect.closeTo(-10000, 4),
  ]);
});

group.skipIf(!Geomag.ready())("with the models", () => {
  beforeAll(Geomag.load);
  const at = (year: number) => declination(41.5, -72.25, year);

  test("the answers are the models' own", () => {
    expect(at(1960)).toMatchObject({ deg: expect.closeTo(-13.57, 2), model: "IGRF-14", range: 0.5 });
    expect(at(1985)).toMatchObject({ deg: expect.closeTo(-14.32, 2) });
    expect(declination(51.5, -0.1, 1723)).toMatchObject({ deg: expect.closeTo(-12.5, 1), model: "gufm1", range: 1.5 });
  });

  test("one model gives way to the other between 1890 and 1900", () => {
    const before = coefficientsAt(1890);
    const middle = coefficientsAt(1895);
    const after = coefficientsAt(1900);
    expect(before.model).toBe("gufm1 and IGRF-14");
    expect(after).toMatchObject({ model: "IGRF-14", nmax: 13 });
    expect(after.g.slice(0, 4)).toEqual([-31543, -2298, 5922, -677]);
    const late = coefficientsAt(1889.999).g; // a moment before the blend, gufm1 alone
    expect(before.g[0]).toBeCloseTo(late[0]!, 0);
    expect(middle.g).toHaveLength(224);
    expect(middle.g[0]).toBeGreaterThan(Math.min(before.g[0]!, after.g[0]!));
  });

  test("years beyond the models get the nearest answer, and say so", () => {
    expect(at(1500)).toEqual({ ...at(1590), note: "the models start in 1590: this is 1590's" });
    expect(at(2035)).toEqual({ ...at(2030), note: "the models end in 2030: this is 2030's" });
    expect(coefficientsAt(2030).g[0]! - coefficientsAt(2025).g[0]!).toBeCloseTo(5 * 12.6, 6);
  });

  test("the command prints one line", async () => {
    const { line, status } = await answerCommand(["41.5", "190", "1699.9"]);
    expect(line).toMatch(/^\{"text":"[^"]+ for 1699 at 41\.50° N, 190\.00° E [^"]+","deg":[-\d.]+,"model":"gufm1",/);
    expect(status).toBe(0);
    expect(await answerCommand(["41.5"])).toMatchObject({ status: 1 });
  });
});
