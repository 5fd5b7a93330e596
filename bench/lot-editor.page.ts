/** Lots drawn by hand: a whole town's layer follows the pointer, and a long description follows the typing. */
import "../src/page/styles/index.css";
import { DeedMap } from "../src/deedmap";
import type { MapLayer } from "../src/deedmap/types";
import { median, tellWithin, timeOf, typicalTime } from "./shared/figures";
import { quiet } from "./shared/frames";

const FRAME_MS = 16;
const STEPS = 40;

/** 5,000 monuments in rows of 100, a hundred feet apart, with 6,000 lines and 1,500 lots between them. */
function madeUpLots(): MapLayer {
  const at = (row: number, column: number) => `m${row * 100 + column + 1}`;
  const cells = Array.from({ length: 49 * 99 }, (_, i) => [Math.floor(i / 99), i % 99] as const);
  const monuments = Array.from({ length: 5000 }, (_, i) => ({
    id: `m${i + 1}`,
    at: [100 * (i % 100), 100 * Math.floor(i / 100)] as const,
  }));
  const edges = cells.flatMap(([row, column]) => [
    [at(row, column), at(row, column + 1)],
    [at(row, column), at(row + 1, column)],
  ]);
  return {
    id: "lots",
    type: "lots",
    visible: true,
    monuments,
    lines: edges.slice(0, 6000).map(([from, to], i) => ({ id: `l${i + 1}`, from: from!, to: to! })),
    lots: cells.slice(0, 1500).map(([row, column], i) => ({
      line: `lot${i + 1}`,
      corners: [at(row, column), at(row + 1, column), at(row + 1, column + 1), at(row, column + 1)],
    })),
  };
}

/** Takes every drawing and inks nothing: what is left is the editor's own time. */
function withoutInk(): void {
  const idle: Record<string, unknown> = {};
  for (const name of Object.getOwnPropertyNames(CanvasRenderingContext2D.prototype)) idle[name] = () => undefined;
  Object.assign(idle, { measureText: () => ({ width: 40 }), globalAlpha: 1, canvas: {} });
  HTMLCanvasElement.prototype.getContext = (() => idle) as unknown as HTMLCanvasElement["getContext"];
}

withoutInk();
const root = document.createElement("div");
root.style.cssText = "position: fixed; inset: 0";
document.body.replaceChildren(root);
const lots = madeUpLots();
const map = DeedMap.create(root, {
  // biome-ignore lint/suspicious/noExplicitAny: whatever is asked for
  apiJSON: async (): Promise<any> => ({ path: "a.deedmap", mtime: 1, doc: { layers: [lots] }, writable: true }),
  api: async () => Response.json({ mtime: 1 }),
  toast: (text) => void console.error(text),
});
await map.open("a.deedmap", { view: { e: 5000, n: 2500, k: 0.12 } });
const editor = map.lotEditor!;
editor.setOn(true);
while (!editor.on) await quiet(50); // its code comes when it is first turned on
await quiet(500);

const canvas = root.querySelector("canvas")!;
let x = 200;
for (const tool of ["select", "line"] as const) {
  editor.setTool(tool);
  const move = await typicalTime(() => {
    canvas.dispatchEvent(new PointerEvent("pointermove", { clientX: x++, clientY: 400, pointerId: 1 }));
    editor.drawLayer(lots);
  }, STEPS);
  tellWithin(`1,500 lots of 5,000 monuments, a move with ${tool}`, move, FRAME_MS);
}

const calls = Array.from({ length: 300 }, (_, i) => `N ${i % 80} 30 E ${100 + i} feet to a stake`);
const pasted = "westerly by land of the said Howe to a stake and stones 100 feet more or less ".repeat(125);
editor.select("monument", "m1");
editor.setTool("traverse");
const box = root.querySelector("textarea")!;
const typed: number[] = [];
for (let letter = 0; letter <= STEPS; letter++) {
  box.value = [...calls, pasted, "by the brook and land of the said Howe to the sea".slice(0, letter)].join("\n");
  typed.push(await timeOf(() => box.dispatchEvent(new InputEvent("input"))));
}
tellWithin("300 calls and one of 2,000 words, pasted", typed[0]!, 100);
tellWithin("A letter typed under them", median(typed), FRAME_MS);
document.title = "done";
