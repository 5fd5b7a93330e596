import { beforeEach, expect, test } from "vitest";
import { CorvaneUnits, loadCorvaneCRS } from "../../geometry";
import { coordsText } from "./pointer";

const CorvaneCRS = await loadCorvaneCRS();

beforeEach(() => CorvaneUnits.setProject({ linear: "us_ft", decimals: 3, bearing: "second", stated: true }));

const placed = (spec: object) => CorvaneCRS.makeGeo({ at: { e: 0, n: 0 }, ...spec }, CorvaneUnits.metersPerFoot());

test("a point of a placed map reads in the map's feet and on the grid", () => {
  const crs = CorvaneCRS.suggest({ st: "NH" })[0]!;
  const geo = placed({ crs, units: "ftUS", E: 1_000_000, N: 160_000, scale: 1 });
  expect(coordsText(geo, 1234.5678, 100)).toBe(
    `E 1,234.568  N 100.000 sft · N 160,100.00  E 1,001,234.57 sft (${CorvaneCRS.short(crs)})`,
  );
});

test("and in degrees where the map is placed by them", () => {
  const geo = placed({ crs: "geo:nad83", E: -71.5, N: 42.75 });
  expect(coordsText(geo, 0, 0)).toBe("E 0.000  N 0.000 sft · 42.7500000°, -71.5000000°");
});
