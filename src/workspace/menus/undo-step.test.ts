import { expect, test } from "vitest";
import { undoStep } from "./undo-step";

const NOON = Date.UTC(2026, 4, 1, 12);
const chainAt = (undoAt: number) => ({
  changingSince: 0,
  undoLabel: "Split lot 7",
  undoAt,
  redoLabel: "",
  redoAt: 0,
  undo: async () => {},
  redo: async () => {},
});
const lotsAt = (at: number) => ({
  undoInfo: { label: "Drew a lot", at },
  redoInfo: null,
  undo: () => true,
  redo: () => true,
});

test.each([
  ["the lot drawn a second later", NOON, NOON + 1000, "Drew a lot"],
  ["the later change to the chain", NOON + 1000, NOON, "Split lot 7"],
  ["the chain's in the same millisecond", NOON, NOON, "Split lot 7"],
])("Undo takes %s", (_, chain, lots, label) => {
  expect(undoStep("undo", chainAt(chain), lotsAt(lots))?.label).toBe(label);
});

test("a change that is still being saved is the newest, unless a lot was drawn since", () => {
  const chain = { ...chainAt(NOON - 9000), changingSince: NOON };
  const labels = [NOON - 1000, NOON + 1000].map((at) => undoStep("undo", chain, lotsAt(at))?.label);
  expect(labels).toEqual(["the last change", "Drew a lot"]);
});

test("one history is enough, and none gives no step", () => {
  expect(undoStep("undo", null, lotsAt(NOON))?.label).toBe("Drew a lot");
  expect(undoStep("redo", chainAt(NOON), lotsAt(NOON))).toBeNull();
});
