/*
 * Runs the whole calibration on drawn sheets whose scale, bar ends and bearing are known, and
 * compares what it measures with them. The image reading is played by one built from the same
 * sheet, and single fields of its answers are overridden to see how the search copes. Those
 * overrides choose their prompt by a phrase in its wording, so they depend on the prompts' text.
 * One sheet, drawn once on loading, serves several tests; the others draw their own.
 */
import { describe, expect, test, vi } from "vitest";
import { Calibrate } from "..";
import { madeReading, madeSheet } from "../sheets.fixture";
import type { FinderResult, ImageReading } from "../types";

const run = Calibrate!.run;
const sheet = madeSheet({ dpi: 200, bar: "blocks", arrow: "plain", north: 12 });
/**
 * The overriding fields are spread last, so they win, and null or an empty object changes nothing.
 * The merge is shallow: a new scaleBar replaces the old one whole.
 */
const reading = (answers: (prompt: string) => Record<string, unknown> | null): ImageReading => {
  const { limits, json } = madeReading(sheet);
  return {
    limits,
    json: async (prompt, options) => ({ ...((await json(prompt, options)) as object), ...answers(prompt) }),
  };
};
/**
 * The overview prompt also names the graphic scale bar, but not as a close-up, so it keeps its
 * answer.
 */
const ofBar = (more: Record<string, unknown>) => (prompt: string) =>
  prompt.includes("close-up of the graphic") ? more : {};
/**
 * Undefined where no bar was found, but null where one was found without a usable scale; toBeNull
 * below therefore also demands the bar.
 */
const feet = ({ scale }: FinderResult) => scale?.unitsPerPx;

test("a sheet is measured where a reading saw its bar and its arrow", async () => {
  const steps: string[] = [];
  const { north, scale, ...others } = await run(sheet.source, {
    sample: madeReading(sheet),
    onStep: (text) => steps.push(text),
  });
  // Within half a percent of 100 / 200 = 0.5 feet per pixel.
  expect(scale!.unitsPerPx! / sheet.feetPerPx).toBeCloseTo(1, 2);
  expect(scale).toMatchObject({ labels: sheet.labels, unit: "feet", barFeet: expect.closeTo(300, 6) });
  // Within half a degree, though the reading's own bearing may be some 5 degrees off: the figure
  // has to come from the pixels.
  expect(north).toMatchObject({ bearing: expect.closeTo(12, 0), measured: true, headAgrees: true });
  expect(others).toEqual({ written: null, notes: [], usedClaude: true });
  expect(steps).toEqual([
    "Looking over the whole sheet…",
    "Measuring the scale bar…",
    "Reading the scale labels…",
    "Measuring the north arrow…",
  ]);
});

test("a sheet of which the map keeps a smaller picture is measured in its own size", async () => {
  const { source } = madeSheet({ dpi: 200, bar: "blocks", arrow: "plain", bare: true });
  const whole = source.img as ImageBitmap;
  const img = await createImageBitmap(whole, { resizeWidth: source.w / 8, resizeHeight: source.h / 8 });
  // readWhole hands out a copy, so the original bitmap is still there for the second run, whatever
  // becomes of the copy.
  const { scale } = await run({ ...source, img, readWhole: () => createImageBitmap(whole) });
  expect(scale!.rect).toEqual((await run(source)).scale!.rect);
});

describe("what isn't there is told of:", () => {
  test.each<[string, ImageReading, string[]]>([
    [
      "an arrow and a bar",
      reading((prompt) => (prompt.includes("one sheet") ? { northArrow: null, scaleBar: null } : {})),
      ["The AI didn't see a north arrow on the sheet.", "The AI didn't see a scale bar on the sheet."],
    ],
    [
      "an arrow that can't be read",
      reading((prompt) => (prompt.includes("north arrow on") ? { found: false } : {})),
      ["The AI couldn't read the north arrow in the close-up."],
    ],
    ["a unit that nobody knows", reading(ofBar({ unit: "varas" })), ['Unknown scale unit "varas".']],
  ])("%s", async (_, sample, notes) => {
    // The lists are compared whole, so an extra note fails too.
    expect((await run(sheet.source, { sample })).notes).toEqual(notes);
  });
});

test("an arrow whose ends weren't both seen isn't measured: the longest line there may be the sheet's frame", async () => {
  const sample = reading((prompt) => (prompt.includes("north arrow on") ? { tip: null } : {}));
  expect((await run(sheet.source, { sample })).north).toMatchObject({ measured: false, line: null });
});

test("the bar's unit and the written scale are read, whatever else is answered", async () => {
  const inChains = await run(sheet.source, { sample: reading(ofBar({ unit: "Chain", writtenScale: "1:1200" })) });
  // A chain is 66 feet. The written 1:1200 is 1200 inches, or 100 feet, to the inch; it
  // contradicts the chains, and both are still reported as read.
  expect(feet(inChains)! / sheet.feetPerPx).toBeCloseTo(66, 0);
  expect(inChains.written).toEqual({ feetPerInch: 100, text: "1:1200" });
  // "constructor" is a name that plain objects inherit, so a careless lookup in a table of units
  // would find something for it.
  for (const answer of [{ labels: "0 to 300" }, { found: false }, { unit: "constructor" }])
    expect(feet(await run(sheet.source, { sample: reading(ofBar(answer)) }))).toBeNull();
});

test("a bar is found where it is, and not where it was seen", async () => {
  const elsewhere = reading((prompt) =>
    prompt.includes("one sheet") ? { scaleBar: { box: [400, 20, 300, 30] } } : {},
  );
  const { scale } = await run(madeSheet({ dpi: 200, bar: "blocks", arrow: "plain", bare: true }).source, {
    sample: elsewhere,
  });
  // A precision of -1 allows 5 pixels either way of 1.2 inches * 200 = 240. The close-up's pixels
  // are divided by its resolution before its corner is added.
  expect(scale!.rect.x + scale!.bar.x0 / scale!.res).toBeCloseTo(sheet.ends[0][0], -1);
});

// At 200 dpi a skew of 3 degrees makes the 600 pixel line drop by about 31 pixels from end to end.
test.each([
  { bar: "ticks", dpi: 150, noise: 1 },
  { bar: "ticks", dpi: 200, skew: 0.5 },
  { bar: "ticks", dpi: 200, skew: -3 },
  { bar: "outlines only", dpi: 300, noise: 1 },
] as const)("a thin bar is measured on a scan: %j", async (kind) => {
  const scan = madeSheet({ arrow: "plain", bare: true, ...kind });
  const { scale } = await run(scan.source, { sample: madeReading(scan) });
  expect(scale!.unitsPerPx! / scan.feetPerPx).toBeCloseTo(1, 2);
});

test("without a reading the bar alone is found", async () => {
  // A refused limits() must count as no reading at all, with the same result as null.
  const blind: ImageReading = { limits: () => Promise.reject(new Error("No.")), json: vi.fn() };
  for (const sample of [null, blind]) {
    const steps: string[] = [];
    const { source } = madeSheet({ dpi: 200, bar: "blocks", arrow: "plain", bare: true });
    const found = await run(source, { sample, onStep: (text) => steps.push(text) });
    expect(found).toMatchObject({
      north: null,
      notes: [],
      usedClaude: false,
      scale: { labels: null, unitsPerPx: null },
    });
    // Four blocks of 0.75 inch at 200 dpi make 600 pixels; 5 percent either way is allowed.
    expect(found.scale!.barUnits / 600).toBeCloseTo(1, 1);
    expect(steps).toEqual(["Measuring the scale bar…"]);
  }
  const img = new OffscreenCanvas(300, 200);
  img.getContext("2d");
  expect(await run({ w: 300, h: 200, img, pdfPage: null })).toMatchObject({
    scale: null,
    notes: ["No scale bar found."],
  });
});

test("a reading's own failure, and a stop, end the search", async () => {
  const busy = Object.assign(new Error("Busy."), { code: "rate_limited" });
  const sample = { ...madeReading(sheet), json: () => Promise.reject(busy) };
  // toBe asks for the very same error, so its code reaches the caller unwrapped.
  await expect(run(sheet.source, { sample })).rejects.toBe(busy);
  await expect(run(sheet.source, { signal: AbortSignal.abort() })).rejects.toMatchObject({ code: "cancelled" });
});
