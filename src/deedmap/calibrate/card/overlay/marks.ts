import { svg } from "../../../../base";
import type { Feet } from "../../../types";
import type { SheetSize } from "../../types";
import type { Card } from "../card";
import { cornersOf } from "../placing";
import type { ArrowTool, BarTool, Spot } from "../state";
import type { draggable, sheetDrags, toolDrags } from "./dragging";

export interface MarkView {
  card: Card;
  size: SheetSize;
  /** Null while it can't be placed. */
  onScreen(spot: Spot): Spot | null;
  drags: ReturnType<typeof sheetDrags> & ReturnType<typeof toolDrags>;
  draggable: typeof draggable;
}

type Drag = Parameters<typeof draggable>[2];

const KNOB_PX = 34;

/** The sheet's outline, with what moves, sizes and turns it. */
export function sheetMarks(view: MarkView): Element[] {
  const { card, size, onScreen, drags } = view;
  const { st } = card;
  const corners = cornersOf(size).flatMap((corner) => {
    const at = onScreen(corner);
    return at ? [{ corner, at }] : [];
  });
  const middle: Spot = [size.w / 2, size.h / 2];
  const pin = onScreen(st.pin ?? middle);
  if (corners.length < 4 || !pin) return [];

  const isRough = st.size === "rough" || st.rotation === "rough";
  const outline = svg("polygon", {
    class: isRough ? "sheet-outline rough" : "sheet-outline",
    points: corners.map(({ at }) => at.join()).join(" "),
  });
  const knob = st.rotation === "rough" ? turningKnob(view, onScreen(middle)!, onScreen([size.w / 2, 0])!) : [];
  const isSizing = st.size === "rough" || (st.size === "manual" && st.manual === "handles");
  const squares = corners.map(({ corner, at: [x, y] }) =>
    handle(view, drags.sizeFrom(corner), "Drag to size the sheet about the pin", [
      svg("rect", { class: "sheet-handle", x: x - 7, y: y - 7, width: 14, height: 14, rx: 2 }),
    ]),
  );
  const [x, y] = pin;
  const words = "The pin: drag it to move the sheet, so the point under it lands where it belongs";
  const cross = [line([x - 5, y], [x + 5, y], "sheet-pin-cross"), line([x, y - 5], [x, y + 5], "sheet-pin-cross")];
  return [
    outline,
    ...knob,
    ...(isSizing ? squares : []),
    handle(view, drags.slide, words, [dot(pin, 9, "sheet-pin"), ...cross]),
  ];
}

function turningKnob(view: MarkView, middle: Spot, top: Spot): Element[] {
  const [ux, uy] = along(middle, top);
  const at: Spot = [top[0] + KNOB_PX * ux, top[1] + KNOB_PX * uy];
  const knob = [dot(at, 14, "sheet-reach"), dot(at, 5.5, "sheet-handle")];
  return [line(top, at, "sheet-stem"), handle(view, view.drags.turn, "Drag to turn the sheet about the pin", knob)];
}

/** A and B on the sheet, A′ and B′ where they belong. */
export function pointMarks({ card, onScreen }: MarkView): Element[] {
  const { a, b, a2, b2 } = card.st.points;
  const onMap = (at: Feet | null) => at && card.deedmap.toScreen(...at);
  return [
    ...pair(a && onScreen(a), b && onScreen(b), ["A", "B"], "on-sheet"),
    ...pair(onMap(a2), onMap(b2), ["A′", "B′"], "on-map"),
  ];
}

function pair(from: Spot | null, to: Spot | null, names: [string, string], where: string): Element[] {
  const marks = [from, to].flatMap((at, i) =>
    at
      ? [dot(at, 5, `sheet-point ${where}`), word(names[i]!, [at[0] + 9, at[1] - 8], `sheet-word start ${where}`)]
      : [],
  );
  return from && to ? [line(from, to, `sheet-span ${where}`), ...marks] : marks;
}

/** A striped bar to lay on the sheet's own. */
export function barMarks(view: MarkView, { p0, p1 }: BarTool): Element[] {
  const { drags, onScreen } = view;
  const [a, z] = [onScreen(p0), onScreen(p1)];
  if (!a || !z) return [];
  const [ux, uy] = along(a, z);
  const at = (part: number, side: number): Spot => [
    a[0] + part * (z[0] - a[0]) - side * uy,
    a[1] + part * (z[1] - a[1]) + side * ux,
  ];
  const stripes = [0, 1, 2, 3].map((i) => {
    const corners = [at(i / 4, -5), at((i + 1) / 4, -5), at((i + 1) / 4, 5), at(i / 4, 5)];
    return svg("polygon", { class: i % 2 ? "sheet-stripe light" : "sheet-stripe", points: corners.join(" ") });
  });
  const { from, to } = view.card.st.typed;
  const number = (typed: string, [x, y]: Spot, way: 1 | -1) => {
    const text = typed.trim() || "?";
    const off = way * Math.max(13, 8 + 3.5 * text.length); // a long one clears the end too
    return word(text, [x + off * ux, y + off * uy - 4], "sheet-word");
  };
  const end = (which: "p0" | "p1", spot: Spot) =>
    handle(view, drags.barEnd(which), "Drag onto the end of the sheet's scale bar", [
      dot(spot, 12, "sheet-reach"),
      dot(spot, 4.5, "sheet-handle"),
    ]);
  return [
    ...stripes,
    handle(view, drags.bar, "Drag to move the bar", [line(a, z, "sheet-reach")]),
    end("p0", a),
    end("p1", z),
    number(from, a, -1),
    number(to, z, 1),
  ];
}

/** An arrow to turn like the sheet's own. */
export function arrowMarks(view: MarkView, { at, bearing, len = 0 }: ArrowTool): Element[] {
  const { drags, onScreen } = view;
  const turn = (bearing * Math.PI) / 180;
  const [foot, tip] = [onScreen(at), onScreen([at[0] + len * Math.sin(turn), at[1] - len * Math.cos(turn)])];
  if (!foot || !tip) return [];
  const [ux, uy] = along(foot, tip);
  const back: Spot = [tip[0] - 16 * ux, tip[1] - 16 * uy];
  const head = [tip, [back[0] - 7 * uy, back[1] + 7 * ux], [back[0] + 7 * uy, back[1] - 7 * ux]];
  return [
    line(foot, back, "sheet-arrow"),
    svg("polygon", { class: "sheet-arrowhead", points: head.join(" ") }),
    word("N", [tip[0] + 14 * ux, tip[1] + 14 * uy + 5], "sheet-word north"),
    handle(view, drags.arrow, "Drag to move the arrow onto the sheet's", [line(foot, tip, "sheet-reach")]),
    handle(view, drags.arrowTip, "Drag to turn the arrow to match the sheet's north arrow", [
      dot(tip, 12, "sheet-reach"),
      dot(tip, 4.5, "sheet-handle"),
    ]),
  ];
}

/** One step from a point towards another, in pixels. */
function along([x, y]: Spot, [u, v]: Spot): Spot {
  const length = Math.hypot(u - x, v - y) || 1;
  return [(u - x) / length, (v - y) / length];
}

function handle({ card, draggable }: MarkView, drag: Drag, tip: string, shapes: Element[]): Element {
  const group = svg("g", { class: "sheet-grip" }, svg("title", { text: tip }), ...shapes);
  draggable(card, group, drag);
  return group;
}

const line = ([x1, y1]: Spot, [x2, y2]: Spot, style: string) => svg("line", { class: style, x1, y1, x2, y2 });
const dot = ([cx, cy]: Spot, r: number, style: string) => svg("circle", { class: style, cx, cy, r });
const word = (text: string, [x, y]: Spot, style: string) => svg("text", { class: style, x, y, text });
