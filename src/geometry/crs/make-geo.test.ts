/*
 * Checks the record made for a map placed by one point or fitted to several, the sentences shown
 * when that is refused, and the conversions such a record gives. `byPoint` lays a case's own
 * fields over a valid placement at 69° W, 44.5° N, so that a case states only what it changes.
 * Records then go on to `place`, which shows whether the stored rotation, scale and anchor have
 * the effect they should.
 */
import { describe, expect, test } from "vitest";
import { toGrid } from "./convert";
import { makeGeo } from "./make-geo";
import { place } from "./place";
import type { PlacementSpec, TieSpec } from "./types";

const MAINE_EAST = "EPSG:26983";
const [E, N] = toGrid(MAINE_EAST, -69, 44.5, "ftUS");
/**
 * Fields in `more` win because they are spread last, even when empty: `{ E: "" }` wipes out the
 * good easting. In "fit" mode the E and N given here are left unread.
 */
const byPoint = (more: PlacementSpec = {}) => makeGeo({ crs: MAINE_EAST, units: "ftUS", E, N, ...more });

test("a map placed by latitude and longitude", () => {
  // "feet" is no grid unit, yet it passes, because units are not looked at for a geographic
  // system. E is the longitude and N the latitude, both given as text and stored as numbers. The
  // fixed date makes `set_at` predictable.
  const geo = makeGeo({ crs: "geo:nad83", units: "feet", E: "-69.5", N: "44.5" }, 0.3048, new Date(0));
  expect(geo).toEqual({
    crs: "geo:nad83",
    anchor: { e: 0, n: 0, E: -69.5, N: 44.5 },
    rotation: 0,
    scale: 1,
    north: "grid",
    method: "point",
    lat: 44.5,
    lon: -69.5,
    accuracy:
      "Placed by one point; map north is true north. NAD83 and WGS84 treated as the same (about 1 to 2 m apart).",
    set_at: "1970-01-01T00:00:00.000Z",
  });
});

test("a ground height gives the scale, and the sentence that says how", () => {
  // 984,250 US survey feet are exactly 300,000 m (984,250 × 1200 / 3937).
  const onAxis = 984250; // where the scale factor is 0.9999
  const geo = byPoint({ E: onAxis, north: "true", ground: { elevation_ft: "250", geoid_m: -26 } });
  // The height is 250 × 0.3048 - 26 = 50.2 m, which takes about 0.0000079 off the factor: 0.9999
  // becomes about 0.9998921. Five decimals allow an error of 0.000005, so a scale that left the
  // height out would fail here.
  expect(geo.scale).toBeCloseTo(0.9999 * (1 - (250 * 0.3048 - 26) / 6_380_000), 5);
  expect(geo.ground?.note).toMatch(
    /^Combined scale factor 0\.\d{8} = scale factor 0\.\d{8} × elevation factor 0\.\d{8} \(250 ft, geoid -26 m\)\.$/,
  );
  expect(geo.accuracy).toContain("geoid -26 m). Placed by one point; map north is true north (grid convergence there ");
});

// The central meridian is 68°30' W: the convergence is the arctangent of tan(0.5°) · sin(44.5°), minus in the west.
test.each([
  { lon: -68, convergence: 0.3505 },
  { lon: -69, convergence: -0.3505 },
])("at $lon° the grid converges by $convergence°, and the map knows true north", ({ lon, convergence }) => {
  // These stand in for the outer E and N, so that each row has its anchor at its own longitude.
  const [E, N] = toGrid(MAINE_EAST, lon, 44.5, "ftUS");
  const placed = (more: PlacementSpec) => makeGeo({ crs: MAINE_EAST, units: "ftUS", E, N, ...more });
  const trueNorth = (more: PlacementSpec) => place(placed(more))!.trueNorth(0, 0);
  expect(placed({ north: "true" }).accuracy).toContain(`(grid convergence there ${convergence.toFixed(4)}°)`);
  expect(trueNorth({ north: "true" })).toBeCloseTo(0, 6);
  // `trueNorth` has the opposite sign to the convergence in the sentence. At 68° W, with map north
  // on grid north, it is -0.3505°; turning map north 30° clockwise takes off another 30, which
  // makes -30.3505°.
  expect(trueNorth({ north: "grid" })).toBeCloseTo(-convergence, 4);
  expect(trueNorth({ north: "angle", angle: 30 })).toBeCloseTo(-convergence - 30, 4);
  const byDegrees = makeGeo({ crs: "geo:nad83", E: lon, N: 44.5, north: "angle", angle: 30 });
  // On a map placed by latitude and longitude the answer is the same everywhere, even 5,000 feet
  // from the anchor, and is exactly the negated angle.
  expect(place(byDegrees)!.trueNorth(5000, 0)).toBe(-30);
});

test("a ground record stays with a scale only when it says where the scale came from", () => {
  const ground = { elevation_ft: 250, geoid_m: -26, note: "Combined scale factor." };
  // With a scale given, the ground record is passed on as the same object and nothing is worked
  // out from it. Without a note it is dropped, and a geographic system drops it even with one.
  expect(byPoint({ scale: "0.99995", ground }).ground).toBe(ground);
  expect(byPoint({ scale: 0.99995, ground: { elevation_ft: 250, geoid_m: -26 } })).not.toHaveProperty("ground");
  expect(makeGeo({ crs: "geo:nad83", E: -69, N: 44, ground })).not.toHaveProperty("ground");
});

test("the note is trimmed and cut", () => {
  // Trimming has to come before cutting: the other way round, the two leading spaces would use up
  // two of the 300 characters and leave 298.
  expect(byPoint({ note: `  ${"x".repeat(400)}` }).note).toBe("x".repeat(300));
  expect(byPoint({ note: "  " })).not.toHaveProperty("note");
});

describe("what can't be placed is refused in words", () => {
  // A tie whose coordinates lie as many grid units from E and N as its map point lies feet from
  // the origin, so good ties fit without a turn. `more` can spoil one field.
  const tie = (e: number, n: number, more: TieSpec = {}): TieSpec => ({ e, n, E: E + e, N: N + n, ...more });
  const outside = "outside State Plane 1983, Maine East (1801). Check which number is the northing";
  // The first column need only be a part of the message. Rows depend on the order of the checks: a
  // tie without a map point is dropped, which leaves too few, while a tie without a northing is
  // kept and refused by its own sentence.
  test.each<[string, PlacementSpec]>([
    ["Choose a coordinate system.", { crs: "" }],
    ["Unknown coordinate system EPSG:1.", { crs: "EPSG:1" }],
    ["Say the units: ftUS (US survey feet), ft (international feet) or m.", { units: "feet" }],
    ["Enter the point's northing and easting.", { E: "" }],
    ["Enter the point's latitude and longitude.", { crs: "geo:wgs84", N: "44.x" }],
    ["Say which map point the coordinates are for.", { at: { e: 5 } }],
    ["Enter map north's angle in degrees.", { north: "angle", angle: " " }],
    ["The combined scale factor is usually very close to 1 (0.9996, 1.00004).", { scale: 1.2 }],
    ["The combined scale factor is usually very close to 1 (0.9996, 1.00004).", { scale: "about 1" }],
    ["needs the elevation (feet) and the geoid height (meters).", { ground: { elevation_ft: 250 } }],
    [outside, { E: N, N: E }],
    [outside, { units: "m" }],
    ["Those coordinates aren't in Latitude and longitude, NAD83.", { crs: "geo:nad83", E: 44, N: -169 }],
    ["miles outside UTM zone 18N, NAD83.", { crs: "utm:nad83:18", units: "m", E: 900_000, N: 5_000_000 }],
    ["Choose a State Plane, UTM or regional system.", { crs: "geo:nad83", mode: "fit", ties: [tie(0, 0), tie(9, 9)] }],
    ["Tie at least two map points to their coordinates.", { mode: "fit", ties: [tie(0, 0), { E, N }] }],
    ["Every tied point needs a northing and an easting.", { mode: "fit", ties: [tie(0, 0), tie(9, 9, { N: "" })] }],
    ["The tied map points are all in the same place.", { mode: "fit", ties: [tie(5, 5), tie(5, 5)] }],
  ])("%s", (message, spec) => {
    expect(() => byPoint(spec)).toThrow(message);
  });

  test("a fitted scale that shows feet taken for meters", () => {
    // 1,000 map feet against 304.8 grid feet gives the scale 0.3048. The scale is checked before
    // the area, so this is the sentence that comes up.
    const ties = [tie(0, 0), { e: 1000, n: 0, E: E + 304.8, N }];
    const fitted = () => makeGeo({ crs: MAINE_EAST, units: "ft", mode: "fit", ties, letScale: true });
    expect(fitted).toThrow("The fitted scale would be 0.3048: check the units (feet or meters)");
  });
});

describe("fitting to known points", () => {
  // A map of 1,000 by 500 feet, turned 3° and laid down 1 in 10,000 too long.
  const turn = (3 * Math.PI) / 180;
  // The same clockwise turn that `place` uses, written out separately. The corner (1000, 0) lands
  // about 998.73 east and 52.34 south of the anchor.
  const onGrid = (e: number, n: number) => ({
    E: E + 1.0001 * (e * Math.cos(turn) + n * Math.sin(turn)),
    N: N + 1.0001 * (-e * Math.sin(turn) + n * Math.cos(turn)),
  });
  const corners: [number, number][] = [
    [0, 0],
    [1000, 0],
    [1000, 500],
    [0, 500],
  ];
  const ties = corners.map(([e, n]) => ({ e, n, ...onGrid(e, n), label: `${e},${n}` }));
  // The map's foot is given as the US survey foot to match the grid. The default of 0.3048 m would
  // move the fitted scale by two parts in a million, too much for the nine decimals checked below.
  const fitted = (letScale: boolean) =>
    makeGeo({ crs: MAINE_EAST, units: "ftUS", mode: "fit", ties, letScale }, 1200 / 3937);

  test("finds the turn and, when let, the scale", () => {
    const geo = fitted(true);
    expect(geo.rotation).toBeCloseTo(3, 9);
    expect(geo.scale).toBeCloseTo(1.0001, 9);
    expect(geo.fit?.rms).toBeCloseTo(0, 6);
    expect(geo.accuracy).toContain("Fitted to 4 known points, RMS 0.000 sft, scale fitted. ");
  });

  test("keeps the map's distances otherwise, and says how far they miss", () => {
    const geo = fitted(false);
    // Half the diagonal is 559.02 feet, so the miss is 0.0559. All four corners are equally far
    // from the middle, which makes the RMS equal to each single residual.
    const miss = 0.0001 * Math.hypot(500, 250); // each corner from the middle
    expect([geo.scale, geo.fit?.rms]).toEqual([1, expect.closeTo(miss, 6)]);
    expect(geo.fit?.ties[2]).toMatchObject({ e: 1000, n: 500, label: "1000,500", res: expect.closeTo(miss, 6) });
    expect(geo.accuracy).toContain("RMS 0.056 sft, map distances kept. ");
  });
});

describe("a placed map", () => {
  const placements: [string, PlacementSpec][] = [
    ["in State Plane", { crs: MAINE_EAST, units: "ftUS", E, N, at: { e: 120, n: -40 }, north: "angle", angle: 7 }],
    [
      "by latitude and longitude",
      { crs: "geo:wgs84", E: -69, N: 44.5, at: { e: 120, n: -40 }, north: "angle", angle: 7 },
    ],
    ["beside the 180th meridian", { crs: "geo:nad83", E: 179.9999, N: 52, at: { e: 120, n: -40 } }],
  ];
  test.each(placements)("%s takes points to the earth and back", (_, spec) => {
    const { toGrid, toLocal, toLonLat, toLocalLL } = place(makeGeo(spec))!;
    const [e, n] = [5280, -2640];
    for (const back of [toLocal(...toGrid(e, n)), toLocalLL(...toLonLat(e, n))]) {
      expect(back[0]).toBeCloseTo(e, 3);
      expect(back[1]).toBeCloseTo(n, 3);
    }
    const [lon, lat] = toLonLat(e, n);
    // Beside the 180th meridian the same place may be written as 180.02 or -179.98. Both must lead
    // back to the same map point.
    expect(toLocalLL(lon > 180 ? lon - 360 : lon, lat)[0]).toBeCloseTo(e, 3);
  });

  test("turns with its rotation: map north at azimuth 90 points east", () => {
    const { toGrid } = place(byPoint({ north: "angle", angle: 90 }), 1200 / 3937)!;
    const [x, y] = toGrid(0, 100);
    // (0, 100) on the map becomes (100, 0) on the grid. The cosine of 90° is not quite zero in
    // floating point, hence `closeTo`.
    expect([x - E, y - N]).toEqual([expect.closeTo(100, 6), expect.closeTo(0, 6)]);
  });

  test("has no placement from its origin alone, or in a system not known here", () => {
    // A latitude and longitude without `crs` and `anchor` are not enough. An unknown system gives
    // null here, whereas `makeGeo` throws.
    expect(place({ lat: 44, lon: -69 })).toBeNull();
    expect(place({ crs: "EPSG:99999", anchor: { e: 0, n: 0, E: 1, N: 1 } })).toBeNull();
  });
});
