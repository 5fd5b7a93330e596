import { Chain } from "../../chain";
import { CorvaneUnits } from "../../geometry";
import { type Edge, inLots } from "../lots/edges";
import type { Ink } from "../lots/names";
import { boxOf } from "../lots/room";
import type { Feet, LotShape, MapLayer, Monument, Pixel } from "../types";
import { apply } from "../view/transform";
import type { Chosen, Editor } from "./editor";
import { addRing, disc, drawMonuments, stroke, tint, trace } from "./marks";
import { areaOf, type DrawnLot, isChosenLot, type LotRecords, lotId, type Mark, type PlacedLine } from "./records";

/** Paints the edited layer in place of the map. */
export interface Drawing {
  /** False for any other layer, and for one that the map still draws itself. */
  drawLayer(layer: MapLayer): boolean;
  /** What a lot is called: by the chain of title, else by its label, else by its id. */
  lotTitle(lot: LotShape): string;
}

/** Things of the layer where they lie on the canvas, those out of sight left out. */
type SeenLot = { lot: LotShape; ring: Pixel[]; color: string; label: string; area: string };
type SeenLine = Edge & { id: string };

const MARK_PX = 4.5;
const NAMES_FROM_K = 0.6;
/** How far a mark or a name reaches from its place. */
const MARGIN_PX = 150;

export function create(editor: Editor): Drawing {
  const { host, st } = editor;
  const { ctx, deps, LOT_COLORS } = host;

  function drawLayer(layer: MapLayer): boolean {
    if (!st.on || layer.id !== editor.layer()?.id) return false;
    const toCanvas = host.layerMatrix(layer.placement ?? {});
    const spot = ([e, n]: Feet): Pixel => apply(toCanvas, e, n);
    const records = editor.records();
    // Town parcels and control points keep the map's own manner: here they show what is touched, and what is drawn.
    const isReference = layer.source === "gis" || layer.source === "ngs";
    const shown = isReference ? touched(records) : records;
    const isSeen = sight();
    for (const mark of records.marks) mark.at = spot(mark.monument.at);
    const lots = seenLots(shown.lots, spot, isSeen);
    const lines = seenLines(shown.lines, isSeen);
    const marks = shown.marks.filter(({ at }) => isSeen([at]));

    tintLots(lots);
    drawLines(lines);
    // Only now: the boundary lines would hide it.
    for (const { lot, ring } of lots) if (isSelLot(lot)) dashed([...ring, ring[0]!], 3, [7, 4]);
    drawMarks(marks);
    const names = host.st.view.k > NAMES_FROM_K ? nameMarks(marks) : [];
    nameLots(lots, {
      lines: [...lines.map(({ a, b }): [Pixel, Pixel] => [a, b]), ...names],
      discs: marks.map(({ at }) => at),
      radius: MARK_PX,
      origin: spot([0, 0]),
    });
    drawBand(records, spot);
    if (st.tool === "traverse") drawTraverse(editor.travPoints().points.map(({ at }) => spot(at)));
    return !isReference;
  }

  function tintLots(lots: readonly SeenLot[]): void {
    const plain = new Map(LOT_COLORS.map((color): [string, SeenLot[]] => [color, []]));
    for (const lot of lots) {
      if (!isTouchedLot(lot.lot)) plain.get(lot.color)!.push(lot);
      else {
        trace(ctx, lot.ring);
        tint(ctx, lot.color, isSelLot(lot.lot) ? 0.32 : 0.24);
      }
    }
    for (const [color, own] of plain) {
      const add = (i: number) => addRing(ctx, own[i]!.ring);
      inLots(ctx, own.length, add, () => tint(ctx, color, 0.16));
    }
  }

  function nameLots(lots: readonly SeenLot[], ink: Ink): void {
    const named = lots.filter(({ ring }) => hasRoom(ring));
    if (!named.length) return;
    host.writeNames(
      named.map(({ label, color, area, ring }) => ({ label, color, owner: "", since: area, rings: [ring], tag: null })),
      ink,
    );
  }

  const isOne = (chosen: Chosen | null, kind: Chosen["kind"], id: string) => chosen?.kind === kind && chosen.id === id;
  const isSel = (kind: Chosen["kind"], id: string) => isOne(st.sel, kind, id);
  const isTouched = (kind: Chosen["kind"], id: string) => isSel(kind, id) || isOne(st.over, kind, id);
  const isSelLot = (lot: LotShape) => !!st.sel && isChosenLot(st.sel, lot);
  const isTouchedLot = (lot: LotShape) => isSelLot(lot) || (!!st.over && isChosenLot(st.over, lot));
  const isMarked = ({ id }: Monument) => isTouched("monument", id) || st.run === id || !!st.ring?.includes(id);

  const touched = ({ marks, lines, lots }: LotRecords) => ({
    marks: marks.filter(({ monument }) => isMarked(monument)),
    lines: lines.filter(({ line }) => isTouched("line", line.id)),
    lots: lots.filter(({ lot }) => isTouchedLot(lot)),
  });

  /** Whether anything with these points can be seen. */
  function sight(): (points: readonly Pixel[]) => boolean {
    const { clientWidth, clientHeight } = host.els.canvas;
    const [right, bottom] = [clientWidth + MARGIN_PX, clientHeight + MARGIN_PX];
    const isInside = ([x, y]: Pixel) => x > -MARGIN_PX && y > -MARGIN_PX && x < right && y < bottom;
    return (points) => {
      if (points.some(isInside)) return true;
      const { x0, y0, x1, y1 } = boxOf([points]); // it may cross the map from side to side
      return x1 > -MARGIN_PX && y1 > -MARGIN_PX && x0 < right && y0 < bottom;
    };
  }

  function seenLots(
    lots: readonly DrawnLot[],
    spot: (at: Feet) => Pixel,
    isSeen: (points: readonly Pixel[]) => boolean,
  ): SeenLot[] {
    const chain = new Map(deps.chainLots?.().map(({ id, name }, index) => [id, { name, index }]));
    const areaText = shortAreas();
    return lots.flatMap(({ id, lot, corners, outline }, place) => {
      const ring = corners.length ? corners.map(({ at }) => at) : outline().map(spot);
      if (!isSeen(ring)) return [];
      const own = chain.get(id);
      const color = LOT_COLORS[(own?.index ?? place) % LOT_COLORS.length]!;
      return { lot, ring, color, label: titleOf(lot, own?.name), area: areaText(areaOf(outline())) };
    });
  }

  const titleOf = (lot: LotShape, name?: string) => Chain.lotTitle(name || lot.label || lotId(lot));
  const lotTitle = (lot: LotShape) => titleOf(lot, deps.chainLots?.().find(({ id }) => id === lotId(lot))?.name);

  const seenLines = (lines: readonly PlacedLine[], isSeen: (points: readonly Pixel[]) => boolean): SeenLine[] =>
    lines
      .filter(({ from, to }) => isSeen([from.at, to.at]))
      .map(({ line, from, to }) => ({ id: line.id, certainty: line.certainty, a: from.at, b: to.at }));

  function drawLines(lines: readonly SeenLine[]): void {
    const { text, sel } = host.st.colors!;
    const isSelected = ({ id }: SeenLine) => isSel("line", id);
    const lit = lines.filter(({ id }) => isTouched("line", id)).map(({ a, b }) => ({ a, b }));
    ctx.save();
    ctx.globalAlpha *= 0.35;
    host.strokeEdges(ctx, lit, sel, 10);
    ctx.restore();
    const plain = lines.filter((line) => !isSelected(line));
    host.strokeEdges(ctx, plain, text, 2);
    host.strokeEdges(ctx, lines.filter(isSelected), sel, 3);
  }

  function drawMarks(marks: readonly Mark[]): void {
    const { text, sel, bg } = host.st.colors!;
    const isSelected = ({ monument }: Mark) => isSel("monument", monument.id);
    const plain = marks.filter((mark) => !isSelected(mark));
    ctx.save();
    ctx.globalAlpha *= 0.3;
    for (const { monument, at } of marks) if (isMarked(monument)) disc(ctx, at, 11, sel);
    ctx.restore();
    drawMonuments(ctx, plain, { radius: MARK_PX, ink: text, paper: bg });
    drawMonuments(ctx, marks.filter(isSelected), { radius: 5.5, ink: sel, paper: bg });
  }

  /** Where there is room for one name alone, it is that of the monument pointed at, or the chosen one. */
  function nameMarks(marks: readonly Mark[]): [Pixel, Pixel][] {
    const rank = ({ monument: { id } }: Mark) => (isOne(st.over, "monument", id) ? 0 : isSel("monument", id) ? 1 : 2);
    const named = marks.filter(({ monument }) => monument.name || isSel("monument", monument.id));
    named.sort((a, b) => rank(a) - rank(b));
    return host.writeTags(
      named.map(({ monument, at: [x, y] }) => ({ at: [x + 8, y - 8], text: monument.name || monument.id })),
    );
  }

  /** What the next click would draw, from what was clicked before to the pointer. */
  function drawBand({ monuments }: LotRecords, spot: (at: Feet) => Pixel): void {
    const { ptr, tool, run, ring } = st;
    const clicked = tool === "line" && run ? [run] : tool === "lot" && ring ? ring : [];
    const corners = clicked.flatMap((id) => monuments.get(id) ?? []);
    if (!ptr || !corners.length) return;
    dashed([...corners.map(({ at }) => spot(at)), ptr], 2, [6, 5]);
    if (tool === "lot") tint(ctx, host.st.colors!.sel, 0.12);
  }

  /** The typed calls, as they would be drawn. */
  function drawTraverse(points: readonly Pixel[]): void {
    if (points.length < 2) return;
    dashed(points, 2.5, [8, 5]);
    for (const at of points.slice(1)) disc(ctx, at, 3.5, host.st.colors!.sel);
  }

  function dashed(points: readonly Pixel[], width: number, dash: number[]): void {
    trace(ctx, points);
    stroke(ctx, host.st.colors!.sel, width, dash);
  }

  return { drawLayer, lotTitle };
}

/** The smallest name is a figure of 9 by 15 pixels. */
function hasRoom(ring: readonly Pixel[]): boolean {
  const { x0, y0, x1, y1 } = boxOf([ring]);
  return x1 - x0 > 9 && y1 - y0 > 15;
}

const SQFT_PER_ACRE = 43_560;
const SQM_PER_HECTARE = 10_000;

/** Writes areas as "1.25 ac", and a sliver's not at all. */
function shortAreas(): (sqft: number) => string {
  const isMetric = CorvaneUnits.current().unit === "m";
  const unit = isMetric ? SQM_PER_HECTARE / CorvaneUnits.metersPerFoot() ** 2 : SQFT_PER_ACRE;
  return (sqft) => {
    const size = sqft / unit;
    return size < 0.01 ? "" : `${size.toFixed(size < 10 ? 2 : 1)} ${isMetric ? "ha" : "ac"}`;
  };
}
