import { expect, test } from "vitest";
import { stepsOf } from "../../base/steps.fixture";
import { curve, drawing, lot, messages, UNKNOWN } from "./drawing-notation";
import type { SolvedDrawing, SolveOptions } from "./drawing-types";
import * as DescDraw from "./reader";

const solve = (doc: unknown, opts?: SolveOptions) => DescDraw.solve(doc, opts);

const positions = ({ points }: SolvedDrawing) =>
  Object.fromEntries(
    points.map(({ id, e, n }) => [id, e === null ? null : [e, n].map((v) => Math.round(v! * 100) / 100 || 0)]),
  );

test("a traverse is walked out from its start, and backwards to a corner before it", () => {
  const solved = solve(
    drawing(["A>B Due N, 100", "B>C Due E, 100", "C>D Due S, 100", "D>A Due W, 99", "Z>A N 45 E, 100"]),
  );
  expect(positions(solved)).toEqual({ A: [0, 0], B: [0, 100], C: [100, 100], D: [100, 0], Z: [-70.71, -70.71] });
  expect(solved.lines.map(({ closeGap }) => closeGap && Math.round(closeGap * 100) / 100)).toEqual([
    undefined,
    undefined,
    undefined,
    1,
    undefined,
  ]);
  expect(solved.points[0]).toMatchObject({ isStart: true, status: "fixed" });
  expect(solved.ok).toBe(true);
});

test("a corner with coordinates stays there, and one that nothing reaches is said to be unplaced", () => {
  const solved = solve({
    descdraw: "0.2",
    points: [{ id: 0, coords: { e: "12.5", n: 3 } }, { id: 1 }],
    lines: [],
  });
  expect(positions(solved)).toEqual({ 0: [12.5, 3], 1: null });
  expect(messages(solved)).toEqual([
    "warning: The drawing has no lines.",
    "warning: Point could not be placed: no line reaches it from a known position.",
  ]);
});

test("a description that breaks off goes on provisionally: by its words, else straight on, else north", () => {
  const solved = solve(drawing(["A>B ?, ?", "B>C Due E, 300", "C>D ?, 200", "D>E ? westerly, 80", "E>F Due N, 120"]));
  expect(positions(solved)).toEqual({
    A: [0, 0],
    B: [0, 200],
    C: [300, 200],
    D: [500, 200],
    E: [420, 200],
    F: [420, 320],
  });
  expect(solved.points.map(({ provisional }) => provisional)).toEqual([false, true, true, true, true, true]);
  expect(solved.lines[3]).toMatchObject({ derived: "fallback", labels: { bearing: "?° (westerly)" } });
});

test("curves follow one another by their tangents", () => {
  const solved = solve(
    drawing([
      "A>B Due E, 100",
      curve("B", "C", { radius: 100, delta: "90" }),
      curve("C", "D", { radius: 100, arc: 50 * Math.PI, direction: "left" }),
      curve("D", "E", { radius: "50 ft", chord: 100, chord_bearing: 45 }),
    ]),
  );
  expect(positions(solved)).toEqual({ A: [0, 0], B: [100, 0], C: [200, -100], D: [300, -200], E: [370.71, -129.29] });
  const { arc, labels } = solved.lines[1]!;
  expect(arc!.c.e).toBeCloseTo(100);
  expect(arc!.c.n).toBeCloseTo(-100);
  expect(labels).toEqual({ bearing: `Curve R Δ 90°00'00"`, distance: "R 100.00' · Arc 157.08'" });
});

test("a second lot's first curve doesn't go on from the first lot", () => {
  const lines = ["A>B Due N, 100", "B>A Due S, 100", curve("A", "C", { radius: 100, delta: 90 }), "C>A Due W, 100"];
  const lots = (...ids: string[][]) => ({ figures: ids.map((lines, i) => ({ id: `F${i}`, lines })) });
  const ends = (more: object) => solve(drawing(lines, more)).lines[2]!.bearing.working;
  expect(ends(lots(["L1", "L2", "L3", "L4"]))).toBe(225);
  expect(ends(lots(["L1", "L2"], ["L3", "L4"]))).toBeNull();
});

test("a compass bearing is turned once, wherever it stands, and its label keeps the deed's own", () => {
  const doc = drawing(
    [
      "A>B N 45 E, 100",
      { from: "B", to: "C", call: { bearing: { ...UNKNOWN, text: "easterly", estimate: "N 80 E" }, distance: 100 } },
      curve("C", "D", { radius: 100, delta: 90, chord_bearing: "N 45 E" }, { bearing: "Due N" }),
    ],
    { variation: "7 1/2 W" },
  );
  const solved = solve(doc);
  expect(solved.variation).toEqual({ deg: -7.5, text: "7°30' W", from: "drawing" });
  expect(solved.lines.map(({ bearing }) => bearing.working)).toEqual([37.5, 72.5, 37.5]);
  expect(solved.lines[0]).toMatchObject({
    bearing: { az: 37.5, magnetic: 45 },
    labels: { bearing: `N 45°00'00" E mag.` },
  });
  expect(solved.lines[1]!.bearing).toMatchObject({ hint: 82.5, estimate: { az: 72.5, method: "other" } });

  const onGrid = solve(doc, { trueNorth: 1.5 });
  expect(onGrid.variation).toMatchObject({ deg: -7.5, trueNorth: 1.5 });
  expect(onGrid.lines.map(({ bearing }) => bearing.working)).toEqual([39, 74, 39]);

  const untouched = solve(doc, { variation: "0", trueNorth: 1.5 });
  expect(untouched.variation).toMatchObject({ deg: 0, from: "layer" });
  expect(untouched.lines[0]!.bearing).toMatchObject({ az: 45, magnetic: null });
  expect(messages(solve(doc, { variation: "7.5" }))[0]).toMatch(/^error: Magnetic declination: give .* 7 1\/2 W\.$/);
});

test("the caller's foot and texts hold for one solve, also when it ends by an error", () => {
  const doc = drawing(["A>B Due N, 100 m"]);
  expect(solve(doc, { foot: "us_ft" }).lines[0]!.distance.ft).toBeCloseTo((100 * 3937) / 1200, 9);
  expect(solve(doc, { format: { distance: () => "far" } }).lines[0]!.labels.distance).toBe("100 m (far)");
  const failing = () => {
    throw new Error("no storage");
  };
  expect(() => solve(doc, { foot: "us_ft", format: { distance: failing } })).toThrow("no storage");
  expect(solve(doc).lines[0]).toMatchObject({
    distance: { ft: 100 / 0.3048 },
    labels: { distance: "100 m (328.08')" },
  });
});

test.each<[string, unknown, string[]]>([
  ["a list", [1, 2], ["error: The file is not a JSON object."]],
  [
    "another version",
    { descdraw: "1.0", points: [{ id: "A" }] },
    ["warning: Written for descdraw 1.0; this reader supports 0.2.", "warning: The drawing has no lines."],
  ],
  [
    "ids missing, doubled and unknown",
    drawing(["A>B N 45 E, 10"], {
      points: [{ id: "A" }, { id: "A" }, {}, { id: "B", coords: { e: 1 } }],
      start: "Z",
      figures: [
        { id: 0, lines: [] },
        { id: "F", lines: ["L1", "L9"] },
      ],
    }),
    [
      'error: Duplicate point id "A".',
      "error: A point has no id.",
      'error: Point coords need numeric "e" and "n".',
      'error: Start point "Z" does not exist.',
      "error: A figure needs an id and a list of lines.",
      'error: Figure uses unknown line "L9".',
    ],
  ],
  [
    "a line's findings come before those of its ends",
    drawing([{ from: "A", to: "Z", call: { bearing: 45 } }], { points: [{ id: "A" }] }),
    [
      'error: Could not read the bearing "45".',
      'warning: The call has no distance. Mark it {"status":"unknown"} if the deed gives none.',
      'info: Bearing unknown ("45").',
      "info: Distance unknown.",
      'error: Line ends at unknown point "Z".',
      "warning: The drawing has no lines.",
    ],
  ],
  [
    "a refused distance and a general direction",
    drawing(["A>B westerly, 0 ft"]),
    [
      'warning: The bearing "westerly" is only a general direction; it is treated as unknown with a direction hint.',
      "error: distance must be greater than zero",
      'info: Bearing unknown ("westerly").',
      'info: Distance unknown ("0 ft").',
    ],
  ],
  [
    "a curve whose first element doesn't read: the arc beside it isn't asked",
    drawing([curve("A", "B", { radius: 50, delta: "abc", arc: 20, direction: "up", chord_bearing: "westerly" })]),
    [
      'warning: Curve direction should be "left" or "right"; assuming right.',
      "error: Could not read the curve delta.",
      "warning: Curve needs an arc length, delta or chord.",
      "error: Could not read the chord bearing.",
      "warning: Line could not be placed: neither end has a known position.",
      "warning: Point could not be placed: no line reaches it from a known position.",
    ],
  ],
])("findings: %s", (_, doc, expected) => {
  expect(messages(solve(doc))).toEqual(expected);
});

test("a distance's estimate is drawn and marked; written as a bare text it counts as none", () => {
  const withEstimate = (estimate: unknown) =>
    solve(
      drawing([
        { from: "A", to: "B", call: { bearing: "Due N", distance: { ...UNKNOWN, text: "to the brook", estimate } } },
      ]),
    );
  expect(withEstimate({ value: 120 }).lines[0]!.labels.distance).toBe("? ≈ 120.00' (est.)");
  expect(messages(withEstimate({ value: 120 }))).toEqual([]);
  expect(messages(withEstimate("120"))).toEqual(['info: Distance unknown ("to the brook").']);
});

test("no JSON value makes solving fail", () => {
  const seed = Math.floor(Math.random() * 2 ** 31);
  let state = seed;
  const random = (count: number) => {
    state = (Math.imul(state, 1103515245) + 12345) & 0x7fffffff;
    return Math.floor((state / 0x80000000) * count);
  };
  const hostile = JSON.parse('[null, 0, -1, 1e308, "", "x", "N 45 E", true, [], [[1]], {"toString": 1, "valueOf": 2}]');
  const spoil = (value: unknown): unknown => {
    if (!random(12)) return hostile[random(hostile.length)];
    if (Array.isArray(value)) return value.map(spoil);
    if (typeof value !== "object" || value === null) return value;
    return Object.fromEntries(Object.entries(value).map(([key, field]) => [key, spoil(field)]));
  };
  const estimate = { text: "N 10 E", method: "scaled", note: "" };
  const distance = { value: 1, unit: "ch", factor_ft: 66, text: "1 ch", status: "known", estimate: { value: 3 } };
  const bearing = { status: "unknown", text: "westerly", az: 4, quadrant: "N", dir: "E", deg: 1, estimate };
  const doc = drawing(
    [
      { from: "A", to: "B", call: { text: "", bearing, distance } },
      { from: "B", to: "C", call: { bearing: { az: 10 }, distance } },
      curve("C", "A", { radius: distance, delta: { text: "10" }, arc: distance, chord_bearing: bearing }, { bearing }),
    ],
    { ...lot(3), meta: { title: "T" }, units: "ft", variation: { text: "3 W" }, start: "A" },
  );
  for (let round = 0; round < 1000; round++) {
    const spoilt = spoil(doc);
    const shown = `seed ${seed}: ${JSON.stringify(spoilt)}`;
    expect(() => DescDraw.report(solve(spoilt)), shown).not.toThrow();
  }
});

test("a description listed backwards, full of gaps, takes four times the steps when four times as long", () => {
  const steps = (count: number) => {
    const calls = Array.from({ length: count }, (_, i) => `P${i}>P${i + 1} ${i % 3 ? `N ${i % 90} E, 100` : "?, ?"}`);
    const doc = drawing(calls.reverse(), { start: "P0" });
    return stepsOf(() => expect(solve(doc).points.every(({ e }) => e !== null)).toBe(true));
  };
  expect(steps(2000) / steps(500)).toBeLessThan(5);
});
