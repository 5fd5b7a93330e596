import { expect, test } from "vitest";
import type { Rect, WindowId } from "../layout";
import { type Guides, guideAt, guidesFor, windowUnder } from "./guides";

const AREA: Rect = { x: 0, y: 100, w: 1000, h: 500 };
const HALVES = new Map<WindowId, Rect>([
  ["map", { x: 0, y: 100, w: 498, h: 500 }],
  ["doc", { x: 502, y: 100, w: 498, h: 500 }],
]);

/** What letting go of the map there does. */
function dropAt(x: number, y: number, windows: Map<WindowId, Rect> = HALVES): string {
  const over = windowUnder(windows, "map", x, y);
  const guides: Guides = guidesFor(AREA, windows, "map", over ? { id: over, title: "Document Viewer" } : null);
  return guideAt(guides, x, y)?.label ?? "nothing";
}

// The document's middle is 751, 350 and its ring 170 wide; the bands are 96 and 100 deep.
test.each([
  ["on the compass's middle", 751, 350, "Swap with Document Viewer"],
  ["left of the middle", 640, 350, "Dock left of Document Viewer"],
  ["on the compass's diagonal", 811, 290, "Dock right of Document Viewer"],
  ["just above it", 811, 289, "Dock above Document Viewer"],
  ["between the ring and the bands", 550, 250, "nothing"],
  ["over its own place", 250, 350, "nothing"],
  ["in a band", 300, 580, "Dock along the bottom"],
  ["in the corner of two bands", 48, 150, "Dock along the left side"],
  ["on a guide that lies in no band", 976, 350, "Dock along the right side"],
  ["above the page", 500, -20, "Dock along the top"],
])("let go %s", (_, x, y, label) => {
  expect(dropAt(x, y)).toBe(label);
});

test("a window alone docks anywhere but between the bands and the ring", () => {
  const alone = new Map([["map", AREA]]);
  expect([dropAt(500, 350, alone), dropAt(10, 110, alone), dropAt(200, 350, alone)]).toEqual([
    "Dock here",
    "Dock here",
    "nothing",
  ]);
});
