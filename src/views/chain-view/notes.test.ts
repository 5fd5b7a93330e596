import { expect, test } from "vitest";
import { sketch } from "../../chain/sketch.fixture";
import { crosses, placeNotes, type Segment } from "./notes";
import { measureAt, pictureOf } from "./picture.fixture";

const BOX = { x0: 100, x1: 200, y0: 50, y1: 60 };

test.each<[string, Segment, boolean]>([
  ["through it", [0, 55, 300, 55], true],
  ["slanting past its corner", [90, 30, 130, 0], false],
  ["slanting across its corner", [90, 60, 110, 40], true],
  ["level and just touching its air", [0, 47.5, 300, 47.5], true],
  ["level and just clear of it", [0, 47.4, 300, 47.4], false],
  ["ending before it", [0, 55, 97, 55], false],
  ["inside it", [120, 52, 130, 58], true],
])("a line %s", (_, segment, result) => {
  expect(crosses(segment, BOX)).toBe(result);
});

const chain = (lots: number) =>
  sketch(
    `A: 1920 Roe > Day; 1960 Day > Fry\nB: 1930 Roe > Day\n${Array.from({ length: lots }, (_, lot) => `L${lot}: 1915 Roe > Day`).join("\n")}`,
    { a2: { merges: ["B"] } },
  );

test("an ended lot is named beside its line, where nothing is covered", () => {
  const picture = pictureOf(chain(0));
  const { notes, cramped } = placeNotes(picture, measureAt(11), false);
  expect([cramped, notes.map(({ line, shown }) => [line, shown])]).toEqual([false, [["B", true]]]);
  const taken = {
    ...picture,
    segments: [...picture.segments, [0, picture.lots.get("B")!.y, 1300, picture.lots.get("B")!.y]] as Segment[],
  };
  const covered = placeNotes(taken, measureAt(11), false);
  expect([covered.notes[0]!.shown, covered.hidden.get("B")]).toEqual([false, "Lot B\nMerged into Lot A in 1960"]);
});

test("close rows put the words away, and they return only with room to spare", () => {
  const needed = 11 + 3 + 2 * 6.75 + 2;
  const picture = pictureOf(chain(2));
  const crampedAt = (rowGap: number, was: boolean) => placeNotes({ ...picture, rowGap }, measureAt(11), was).cramped;
  expect([
    crampedAt(needed - 0.1, false),
    crampedAt(needed, false),
    crampedAt(needed + 0.9, true),
    crampedAt(needed + 1, true),
  ]).toEqual([true, false, true, false]);
});
