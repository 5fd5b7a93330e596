import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { parseDistance } from "./deeds/call/distance";
import { CorvaneUnits as units } from "./units";

/** What stands in the page's local storage, by the keys' own names. */
let kept: Map<string, string>;
const choices = () => Object.fromEntries([...kept].map(([key, text]) => [key.split(".").pop(), JSON.parse(text)]));
const keep = (values: Record<string, unknown>) => {
  for (const [name, value] of Object.entries(values)) kept.set(`corvane.next.units.${name}`, JSON.stringify(value));
};

beforeEach(() => {
  kept = new Map();
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, text: string) => void kept.set(key, text),
    removeItem: (key: string) => void kept.delete(key),
  });
  units.setProject(null);
});

afterEach(() => vi.unstubAllGlobals());

const open = (linear: string, decimals = 2) => units.setProject({ linear, decimals, bearing: "second" });

test("a readout gives the project's unit first, then the others shown, each at its own rounding", () => {
  open("us_ft");
  expect(units.dist(100)).toBe("100.00 sft");
  keep({ on: ["m"], rounding: { m: 3 } });
  expect(units.dist(100)).toBe("100.00 sft (30.480 m)");
  expect(units.dist(100, { alone: true, decimals: 0 })).toBe("100 sft");
  expect(units.dist(Number.NaN)).toBe("–");
  // Halves go up as they are read, by way of meters too.
  expect([212.425, units.fromUnit(0.085, "m")].map((feet) => units.dist(feet, { decimals: 2 }))).toEqual([
    "212.43 sft (64.75 m)",
    "0.28 sft (0.09 m)",
  ]);
  expect(units.summary()).toBe("sft to 0.01, m to 0.001; bearings to the nearest second");
  open("m");
  expect(units.coord(1234.5675, null)).toBe("E 376.296  N – m");
});

test("only the project's own record says which foot its map is in", () => {
  units.setDefault({ linear: "us_ft", decimals: 1 });
  expect(units.current()).toMatchObject({ unit: "us_ft", decimals: 1, foot: "ft", project: null });
  open("ch");
  expect(units.current()).toMatchObject({ unit: "ch", foot: "us_ft" });
  expect(units.toUnit(66)).toBeCloseTo(1, 12);
  expect(units.fromUnit(1)).toBeCloseTo(66, 12);
});

test("unknown values in a record fall back one by one", () => {
  expect(units.normalize({})).toEqual({ linear: "ft", decimals: 2, bearing: "second", stated: false });
  expect(units.normalize({ linear: "yd", decimals: "4", bearing: "tenth", stated: 1 })).toEqual({
    linear: "ft",
    decimals: 4,
    bearing: "tenth",
    stated: false,
  });
  expect([null, "ft", []].map(units.normalize)).toEqual([null, null, null]);
  keep({ default: { linear: "yd" }, rounding: { m: 9, yd: 1, ft: "3" } });
  expect(units.userDefault()).toEqual(units.BUILT_IN);
  expect(units.rounding()).toEqual({ ft: 3 });
});

test("a ticked unit shows in every project, a project's own only in projects that work in it", () => {
  open("us_ft");
  expect(units.setShown(["us_ft", "m"], "m")).toBe(true);
  expect(choices()).toEqual({ on: ["m"], off: [] });
  const shownIn = ["us_ft", "m", "ft"].map((linear) => {
    open(linear);
    return units.shown();
  });
  expect(shownIn).toEqual([["us_ft", "m"], ["m"], ["ft", "m"]]);
});

test("a project's unit that was unticked stays hidden until it is ticked again, or nothing else shows", () => {
  open("us_ft");
  units.setShown(["m"]);
  expect(choices()).toEqual({ on: ["m"], off: ["us_ft"] });
  expect(units.current()).toMatchObject({ unit: "m", shown: ["m"], foot: "us_ft" });
  units.setShown(["us_ft", "m"], "us_ft");
  expect(choices()).toEqual({ on: ["us_ft", "m"], off: [] });
  keep({ on: [], off: ["us_ft"] });
  expect(units.shown()).toEqual(["us_ft"]);
});

test("choices of an earlier form count until the first new one", () => {
  keep({ view: "m", also: ["us_ft"] });
  open("us_ft");
  expect(units.current()).toMatchObject({ unit: "us_ft", also: ["m"] });
  open("ft");
  expect(units.shown()).toEqual(["us_ft", "m"]);
  units.setShown(["us_ft"]);
  expect(choices()).toEqual({ on: ["us_ft"], off: ["ft", "ch"] });
});

test("what can't be is refused without a notice", () => {
  const heard = vi.fn();
  const stop = units.onChange(heard);
  expect(units.setShown(["yd"])).toBe(false);
  expect(units.setRounding("m", 6)).toBe(false);
  expect(heard).not.toHaveBeenCalled();
  expect(units.setRounding("m", "3")).toBe(true);
  expect(choices()).toEqual({ rounding: { m: 3 } });
  expect(heard).toHaveBeenCalledOnce();
  stop();
});

test("a listener that fails, leaves or joins doesn't keep a notice from the others", () => {
  const heard: string[] = [];
  const stops = [
    units.onChange(() => {
      heard.push("first");
      stops[1]!();
      stops.push(units.onChange(() => heard.push("late")));
      throw new Error("broken window");
    }),
    units.onChange(() => heard.push("second")),
  ];
  open("m");
  expect(heard).toEqual(["first", "second"]);
  for (const stop of stops) stop();
});

test.each([
  [1.005, 2, "1.01"],
  [0.125, 2, "0.13"],
  [-1.005, 2, "-1.01"],
  [-0.001, 2, "-0.00"],
  [1234.5, -1, "1,230"],
  [125, -1, "130"],
  [-125, -1, "-120"],
  [1234567.891, 0, "1,234,568"],
])("%f to %i decimals is %s", (value, decimals, text) => {
  expect(units.num(value, { unit: "ft", decimals })).toBe(text);
});

test("areas have their own rounding, and each foot its own acre", () => {
  open("ft");
  expect(units.area(43560)).toBe("43,560 sq ft (1.000 ac)");
  open("ft", 3);
  expect(units.area(43560)).toBe("43,560 sq ft (1.0000 ac)");
  open("us_ft", 2);
  keep({ on: ["m", "ch"] });
  expect(units.area(4_356_000_000)).toBe(
    "4,356,000,000 sq ft (100,000.000 ac); 404,687,261 m² (40,468.726 ha); 100,000.000 ac (1,000,000.00 sq ch)",
  );
});

test("a drawing is computed in the project's foot and labelled in its main unit", () => {
  open("us_ft", 1);
  keep({ on: ["m"], bearing: "minute" });
  const { foot, format } = units.descdrawOptions();
  expect(parseDistance("100 usft", "ft", { foot }).ft).toBe(100);
  expect([format.distance(100), format.bearing(45.5), format.angle(7.5)]).toEqual(["100.0 sft", "N 45°30' E", "7°30'"]);
});

test("storage that refuses everything leaves the defaults", () => {
  vi.stubGlobal("localStorage", undefined);
  units.setBearing("tenth");
  expect(units.current()).toMatchObject({ unit: "us_ft", decimals: 2, bearing: "second" });
  expect([-2, 0, 5].map(units.decimalsText)).toEqual(["100", "1", "0.00001"]);
});
