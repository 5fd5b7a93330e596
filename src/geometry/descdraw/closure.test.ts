/*
 * Checks how a closed figure's missing bearings and distances are worked out from the calls it
 * does state, and when the solver declines to. Each test writes its lines in shorthand, runs the
 * whole solver on them and reads back the working values, the figure's summary or the messages.
 * The cases go from one closing course through two unknowns and shared gaps to figures that can't
 * be solved or don't chain. Expected numbers follow from plane geometry, with azimuths in degrees
 * clockwise from north.
 */
import { expect, test } from "vitest";
import { curve, drawing, lot, messages } from "./drawing-notation";
import * as DescDraw from "./reader";

const solveLot = (lines: (string | object)[], more?: object) =>
  DescDraw.solve(drawing(lines, { ...lot(lines.length), ...more }));

/** The lines' working azimuths and lengths, to the hundredth. */
const worked = ({ lines }: ReturnType<typeof solveLot>) =>
  lines.map(({ bearing, distance }) => [bearing.working, distance.working].map((v) => v && Math.round(v * 100) / 100));

/**
 * Three sides of a 50 by 100 rectangle. They end 100 ft east of the start, so the closing course
 * has to run 270° for 100 ft.
 */
const NORTH_EAST_SOUTH = ["A>B Due N, 50", "B>C Due E, 100", "C>D Due S, 50"];

// The last number is the residual, how far the closed figure still misses. Along N 89 W the
// nearest approach to the start is 100·cos 1° = 99.98 ft out, missing by 100·sin 1° = 1.75. With a
// stated length of 99 the miss is 1 ft. The line listed as A>D is run backwards by the figure, so
// its own azimuth is 270 turned by 180, which is 90.
test.each<[string, string, [number, number], number]>([
  ["bearing and distance", "D>A ?, ?", [270, 100], 0],
  ["distance", "D>A Due W, ?", [270, 100], 0],
  ["distance, along a bearing that misses a little", "D>A N 89 W, ?", [271, 99.98], 1.75],
  ["bearing, with a length that misses a little", "D>A ?, 99", [270, 99], 1],
  ["a line listed against the figure", "A>D ?, ?", [90, 100], 0],
])("closure gives a closing course its %s", (_, closing, expected, residual) => {
  const solved = solveLot([...NORTH_EAST_SOUTH, closing]);
  expect(worked(solved)[3]).toEqual(expected);
  expect(solved.lines[3]!.residual).toBeCloseTo(residual, 2);
  expect(solved.lines[3]!.derived).toBe("closure");
});

// The stated calls end 100 ft west and 30 ft north of the start. Going east by x, the last 50 ft
// must span the 30 ft of northing and so 40 ft of easting, which leaves x at 60 or 140. The
// shorter is used, and L4 then runs 40 east and 30 south, at 126.87°.
test("a distance and a bearing have two solutions: the shorter is drawn, the other told", () => {
  const solved = solveLot(["A>B Due W, 100", "B>C Due N, 30", "C>D Due E, ?", "D>A ?, 50"]);
  expect(worked(solved).slice(2)).toEqual([
    [90, 60],
    [126.87, 50],
  ]);
  const [figure] = solved.figures;
  expect(figure).toMatchObject({ unknowns: 2, alternate: { lineA: "L3", lineB: "L4" } });
  expect(figure!.alternate!.distance).toBeCloseTo(140);
  expect(figure!.alternate!.bearing).toBeCloseTo(233.13, 2);
  expect(messages(solved).at(-1)).toBe(
    `info: Closure has two solutions. Used L3 = 60.00 ft; the other is 140.00 ft with L4 at S 53°07'48" W.`,
  );
});

// In a rectangle the side of unknown length just touches the circle of the other side's length, so
// the discriminant is zero but for rounding. Turning the figure degree by degree brings out
// rounding of either sign: one would give two solutions a hair apart, the other none.
test("a rectangle's distance and bearing have one solution, whichever way it is turned", () => {
  for (let turn = 1; turn < 90; turn++) {
    // Quarter turns clockwise from the turned first side; the largest value is 89 + 270 = 359, so
    // no azimuth needs wrapping.
    const az = (quarters: number) => ({ az: turn + quarters * 90 });
    const line = (from: string, to: string, bearing: object, distance: unknown) => ({
      from,
      to,
      call: { bearing, distance },
    });
    const solved = solveLot([
      line("A", "B", az(0), 50.1),
      line("B", "C", az(1), 100.3),
      line("C", "D", az(2), { status: "unknown" }),
      line("D", "A", { status: "unknown" }, 100.3),
    ]);
    expect(solved.figures[0], `turned by ${turn}°`).toMatchObject({
      solved: "distance and bearing computed from closure",
      alternate: null,
    });
    expect(solved.lines[2]!.distance.working).toBeCloseTo(50.1, 3);
  }
});

// N 45 E for 100 ft lies 70.71 ft north and 70.71 ft east, which the two remaining directions undo
// one each.
test("two calls that give only a direction meet where the lot closes", () => {
  const solved = solveLot(["A>B N 45 E, 100", "B>C Due S, ?", "C>A Due W, ?"]);
  expect(worked(solved).slice(1)).toEqual([
    [180, 70.71],
    [270, 70.71],
  ]);
});

// The gap of 300 ft is split into three of 100. D>C is listed against the figure, so its own
// azimuth is 270 although the figure runs it eastwards.
test("calls with neither bearing nor distance share the gap, also one listed against the figure", () => {
  const solved = solveLot(["A>B Due W, 300", "B>C ?, ?", "D>C ?, ?", "D>A ?, ?"]);
  expect(worked(solved).slice(1)).toEqual([
    [90, 100],
    [270, 100],
    [90, 100],
  ]);
  expect(solved.lines[1]).toMatchObject({ derived: "inferred", inferredOf: 3 });
});

// Each refusal has its own wording, compared in full. In the case that doesn't reach, the last
// line has 50 ft to cover 60 ft of northing. In the one that meets behind, the solutions are −60
// and −140 ft. Bearings of N 10 E and S 10 1/2 W differ by half a degree, within the 3 degrees
// taken as parallel. The square bearing would leave a length around 1e-14, which must not count as
// positive.
test.each<[string, (string | object)[], string]>([
  [
    "a closing course the wrong way",
    [...NORTH_EAST_SOUTH, "D>A Due E, ?"],
    "warning: Closure would need a negative distance along the stated bearing; not solved.",
  ],
  [
    "a bearing square to the gap, where rounding alone leaves a length",
    ["A>B Due S, 100", "B>A Due W, ?"],
    "warning: Closure would need a negative distance along the stated bearing; not solved.",
  ],
  [
    "a length that doesn't reach",
    ["A>B Due W, 100", "B>C Due N, 60", "C>D Due E, ?", "D>A ?, 50"],
    "warning: No position satisfies both the stated distance and the stated bearing; not solved.",
  ],
  [
    "a distance and a bearing that only meet behind",
    ["A>B Due W, 100", "B>C Due N, 30", "C>D Due W, ?", "D>A ?, 50"],
    "warning: Closure would need a negative distance; not solved.",
  ],
  [
    "parallel directions",
    ["A>B Due E, 100", "B>C Due N, ?", "C>A Due N, ?"],
    "warning: The two lines with no distance run parallel, so closure cannot give their lengths; not solved.",
  ],
  [
    "directions that are parallel but for the deed's rounding",
    ["A>B N 10 E, ?", "B>C S 80 E, 99", "C>D S 10 1/2 W, ?", "D>A N 80 W, 97.35"],
    "warning: The two lines with no distance run parallel, so closure cannot give their lengths; not solved.",
  ],
  [
    "directions that meet behind",
    ["A>B N 45 E, 100", "B>C Due N, ?", "C>A Due W, ?"],
    "warning: Closure would need a negative distance along a stated direction; not solved.",
  ],
  [
    "two bearings",
    ["A>B Due E, 100", "B>C ?, 80", "C>A ?, 80"],
    "info: Too many unknowns (2) to close the figure; positions after the first unknown are provisional.",
  ],
])("closure doesn't guess: %s", (_, lines, message) => {
  const solved = solveLot(lines);
  expect(messages(solved)).toContain(message);
  expect(solved.figures[0]!.solved).toBe("not solvable by closure");
});

// Here solved stays null and unknowns 0, because the solver leaves before counting. That differs
// from a figure that was tried and found not solvable.
test("closure isn't computed past a connector or a curve that can't be drawn", () => {
  const notes = ["C>A", curve("C", "A", {})].map(
    (last) => solveLot(["A>B Due E, 10", "B>C Due N, 10", last]).figures[0],
  );
  expect(notes).toMatchObject([
    { solved: null, unknowns: 0, note: "contains a connector without metes and bounds, so closure is not computed" },
    { solved: null, unknowns: 0, note: "a curve in the figure cannot be computed" },
  ]);
});

test("a figure's lines chain in either direction, or it says where they don't", () => {
  // L1 is listed from B to A, but L2 starts at B, so the first line is turned round and the figure
  // runs A, B, C, A.
  expect(solveLot(["B>A Due S, 10", "B>C Due E, 10", "C>A ?, ?"]).figures[0]).toMatchObject({ chained: true });
  expect(messages(solveLot(["A>B Due N, 10", "C>D Due E, 10"]))).toContain(
    "warning: Figure does not chain at L2: it doesn't start where the previous line ends.",
  );
  expect(messages(solveLot(["A>B Due N, 10", "B>C Due E, 10"]))).toContain(
    "warning: Closed figure does not return to its starting point.",
  );
});

// The first figure gives D>A its 100 ft. The second runs L4 forwards and the other three
// backwards, finds nothing unknown and misses by 100 − 90 = 10 ft. Were L4 solved anew there, it
// would come out at 90 ft and hide the misclosure.
test("a line of two lots keeps what the first of them gave it", () => {
  const lines = [...NORTH_EAST_SOUTH, "D>A ?, ?", "D>E Due S, 20", "E>F Due W, 90", "F>A Due N, 20"];
  const figures = [
    { id: 1, lines: ["L1", "L2", "L3", "L4"] },
    { id: 2, lines: ["L4", "L7", "L6", "L5"] },
  ];
  const solved = DescDraw.solve(drawing(lines, { figures }));
  expect(solved.lines[3]!.distance.working).toBeCloseTo(100);
  expect(solved.figures[1]).toMatchObject({ id: 2, solved: "complete" });
  expect(solved.figures[1]!.misclosure!.ft).toBeCloseTo(10);
});
