import { expect, test } from "vitest";
import { loadCorvaneCRSPrj } from ".";
import { get, legalFoot, list, short, unitFor } from "./catalogue";
import { suggest, utmZone } from "./suggest";

test("every system has a place in the list, an entry and a .prj text", async () => {
  const ids = list().map(({ id }) => id);
  expect(ids).toHaveLength(546);
  expect([ids[0], ids.at(-1)]).toEqual(["geo:nad83", "utm:wgs84:60"]);
  expect(new Set(ids).size).toBe(546);
  expect(Object.keys(await loadCorvaneCRSPrj())).toEqual(ids);
});

test.each([
  ["EPSG:26929", "State Plane 1983, Alabama East (0101)", "Alabama East 0101", "ftUS"],
  ["EPSG:32111", "State Plane 1983, New Jersey (2900)", "New Jersey 2900", "ftUS"],
  ["EPSG:26988", "State Plane 1983, Michigan North (2111)", "Michigan North 2111", "ft"],
  ["EPSG:6966", "State Plane 1927 (NAD27), Michigan North (2111)", "Michigan North NAD27", "ftUS"],
  ["EPSG:6842", "Oregon (OCRS), Coast zone", "OCRS Coast", "ft"],
  ["EPSG:6480", "Maine CS2000, Central", "CS2000 Central", "m"],
  ["EPSG:7528", "Wisconsin County (WISCRS), Adams and Juneau counties", "WISCRS Adams and Juneau", "ftUS"],
  ["EPSG:7529", "Wisconsin County (WISCRS), Ashland County", "WISCRS Ashland", "ftUS"],
  ["EPSG:7363", "Indiana County (InGCS), Tippecanoe-White County", "InGCS Tippecanoe-White", "ftUS"],
  ["utm:nad83:19", "UTM zone 19N, NAD83", "UTM 19N NAD83", null],
  ["geo:nad27", "Latitude and longitude, NAD27 (old plats)", "NAD27", null],
])("%s is %s", (id, name, shortName, foot) => {
  expect([get(id)?.name, short(id), legalFoot(id)]).toEqual([name, shortName, foot]);
});

test("an id the catalogue lacks has nothing to say", () => {
  for (const id of ["EPSG:4326", "", "constructor"])
    expect([get(id), short(id), legalFoot(id)]).toEqual([null, "", null]);
});

test("a project's unit names its grid unit", () => {
  expect(["m", "ft", "us_ft", "ch", undefined].map(unitFor)).toEqual(["m", "ft", "ftUS", "ftUS", "ftUS"]);
});

test.each([
  [{}, []],
  [{ lon: -70 }, ["utm:nad83:19"]],
  [{ st: "me", county: "Knox County" }, ["EPSG:26983", "EPSG:26984"]],
  [{ st: "ME", county: "Oxford" }, ["EPSG:26984", "EPSG:26983"]],
  [{ lon: -69.5, lat: 44.5 }, ["EPSG:26983", "EPSG:26984", "EPSG:6480", "utm:nad83:19"]],
  // Alaska's zone 10 crosses the 180th meridian
  [{ lon: 178, lat: 52 }, ["EPSG:26940", "utm:nad83:60"]],
  [{ lon: -170, lat: 52 }, ["EPSG:26940", "utm:nad83:2"]],
])("%j suggests %j", (place, ids) => {
  expect(suggest(place)).toEqual(ids);
});

test("the last UTM zone ends at 180 degrees", () => {
  expect([-180, -69.5, 180].map(utmZone)).toEqual([1, 19, 60]);
});
