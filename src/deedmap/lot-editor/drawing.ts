import { Chain } from "../../chain";
import { CorvaneUnits } from "../../geometry";
import type { Edge } from "../lots/edges";
import { linesThatFit, middleOf } from "../lots/labels";
import type { Feet, LotShape, MapLayer, Monument, Pixel } from "../types";
import type { Chosen, Editor } from "./editor";
import { disc, drawMonuments, trace } from "./marks";
import { areaOf, type DrawnLot, type LotRecords, lotId, type PlacedLine } from "./records";

/** Paints the edited layer in place of the map. */
export interface Drawing {
  /** False for any other layer, and for one that the map still draws itself. */
  drawLayer(layer: MapLayer): boolean;
  /** What a lot is called: by the chain of title, else by its label, else by its id. */
  lotTitle(lot: LotShape): string;
}

type Spot = (at: Feet) => Pixel;

const NAMES_FROM_K = 0.6;
/** The words of a smaller lot would lie over its neighbours. */
const LABEL_PX = 16;
/** How far a mark or a name reaches from its place. */
const MARGIN_PX = 150;

export function create(editor: Editor): Drawing {
  const { host, st } = editor;
  const { ctx, deps, LOT_COLORS } = host;

  function drawLayer(layer: MapLayer): boolean {
    if (!st.on || layer.id !== editor.layer()?.id) return false;
    const { placement = { e: 0, n: 0 } } = layer;
    const spot: Spot = ([e, n]) => host.toScreen(...host.localToMap(placement, e, n));
    const records = editor.records();
    // Town parcels and control points keep the map's own manner: here they show what is touched, and what is drawn.
    const isReference = layer.source === "gis" || layer.source === "ngs";
    const { lots, lines, monuments } = isReference ? touched(records) : records;
    drawLots(lots, spot);
    drawLines(lines, spot);
    outlineSelected(lots, spot);
    drawMarks([...monuments.values()], spot);
    drawBand(records, spot);
    drawTraverse(spot);
    return !isReference;
  }

  const isOne = (chosen: Chosen | null, kind: Chosen["kind"], id: string) => chosen?.kind === kind && chosen.id === id;
  const isSel = (kind: Chosen["kind"], id: string) => isOne(st.sel, kind, id);
  const isTouched = (kind: Chosen["kind"], id: string) => isSel(kind, id) || isOne(st.over, kind, id);
  const isMarked = ({ id }: Monument) => isTouched("monument", id) || st.run === id || !!st.ring?.includes(id);

  const touched = ({ monuments, lines, lots }: LotRecords) => ({
    monuments: new Map([...monuments].filter(([, monument]) => isMarked(monument))),
    lines: lines.filter(({ line }) => isTouched("line", line.id)),
    lots: lots.filter(({ id }) => isTouched("lot", id)),
  });

  /** Whether any of it can be seen. */
  function sight(): (points: readonly Pixel[]) => boolean {
    const { clientWidth, clientHeight } = host.els.canvas;
    return (points) => {
      const [west, north, east, south] = boxOf(points);
      return (
        east > -MARGIN_PX && west < clientWidth + MARGIN_PX && south > -MARGIN_PX && north < clientHeight + MARGIN_PX
      );
    };
  }

  function drawLots(lots: readonly DrawnLot[], spot: Spot): void {
    const chain = new Map(deps.chainLots?.().map(({ id, name }, index) => [id, { name, index }]));
    const isSeen = sight();
    lots.forEach(({ id, lot, outline }, place) => {
      const feet = outline();
      const ring = feet.map(spot);
      if (!isSeen(ring)) return;
      const own = chain.get(id);
      const color = LOT_COLORS[(own?.index ?? place) % LOT_COLORS.length]!;
      trace(ctx, ring);
      fill(color, isSel("lot", id) ? 0.32 : isTouched("lot", id) ? 0.24 : 0.16);
      const middle = middleOf([ring]);
      if (!middle || !(isSel("lot", id) || hasRoom(ring))) return;
      const title = Chain.lotTitle(own?.name || nameIn(lot));
      host.label(...middle, linesThatFit([title, shortArea(areaOf(feet)), ""], [ring], middle), color);
    });
  }

  /** Over the boundary lines, which would hide it. */
  function outlineSelected(lots: readonly DrawnLot[], spot: Spot): void {
    for (const { id, outline } of lots) {
      if (!isSel("lot", id)) continue;
      ctx.save();
      trace(ctx, outline().map(spot));
      ctx.closePath();
      stroke(host.st.colors!.sel, 3, [7, 4]);
      ctx.restore();
    }
  }

  const nameIn = (lot: LotShape) => lot.label || lotId(lot);

  function lotTitle(lot: LotShape): string {
    const own = deps.chainLots?.().find(({ id }) => id === lotId(lot));
    return Chain.lotTitle(own?.name || nameIn(lot));
  }

  function drawLines(lines: readonly PlacedLine[], spot: Spot): void {
    const { text, sel } = host.st.colors!;
    const isSeen = sight();
    const plain: Edge[] = [];
    const selected: Edge[] = [];
    const lit: Edge[] = [];
    for (const { line, from, to } of lines) {
      const [a, b] = [spot(from.at), spot(to.at)];
      if (!isSeen([a, b])) continue;
      (isSel("line", line.id) ? selected : plain).push({ a, b, certainty: line.certainty });
      if (isTouched("line", line.id)) lit.push({ a, b });
    }
    ctx.save();
    ctx.globalAlpha *= 0.35;
    host.strokeEdges(ctx, lit, sel, 10);
    ctx.restore();
    host.strokeEdges(ctx, plain, text, 2);
    host.strokeEdges(ctx, selected, sel, 3);
  }

  function drawMarks(monuments: readonly Monument[], spot: Spot): void {
    const { text, sel, bg } = host.st.colors!;
    const isSeen = sight();
    const seen = monuments.map((monument) => ({ monument, at: spot(monument.at) })).filter(({ at }) => isSeen([at]));
    const isSelected = ({ monument }: (typeof seen)[number]) => isSel("monument", monument.id);
    ctx.save();
    ctx.globalAlpha *= 0.3;
    for (const { monument, at } of seen) if (isMarked(monument)) disc(ctx, at, 11, sel);
    ctx.restore();
    drawMonuments(
      ctx,
      seen.filter((mark) => !isSelected(mark)),
      { radius: 4.5, ink: text, paper: bg },
    );
    drawMonuments(ctx, seen.filter(isSelected), { radius: 5.5, ink: sel, paper: bg });
    if (host.st.view.k <= NAMES_FROM_K) return;
    for (const mark of seen) {
      const { monument, at } = mark;
      if (monument.name || isSelected(mark)) host.tag(at[0] + 8, at[1] - 8, monument.name || monument.id);
    }
  }

  /** What the next click would draw, from what was clicked before to the pointer. */
  function drawBand({ monuments }: LotRecords, spot: Spot): void {
    const { ptr, tool, run, ring } = st;
    if (!ptr) return;
    const clicked = tool === "line" && run ? [run] : tool === "lot" && ring ? ring : [];
    const corners = clicked.flatMap((id) => monuments.get(id) ?? []);
    if (!corners.length) return;
    const { sel } = host.st.colors!;
    ctx.save();
    trace(ctx, [...corners.map(({ at }) => spot(at)), ptr]);
    stroke(sel, 2, [6, 5]);
    if (tool === "lot") fill(sel, 0.12);
    ctx.restore();
  }

  /** The typed calls, as they would be drawn. */
  function drawTraverse(spot: Spot): void {
    if (st.tool !== "traverse") return;
    const points = editor.travPoints().points.map(({ at }) => spot(at));
    if (points.length < 2) return;
    const { sel } = host.st.colors!;
    ctx.save();
    trace(ctx, points);
    stroke(sel, 2.5, [8, 5]);
    for (const at of points.slice(1)) disc(ctx, at, 3.5, sel);
    ctx.restore();
  }

  function stroke(color: string, width: number, dash: number[]): void {
    ctx.setLineDash(dash);
    ctx.lineWidth = width;
    ctx.strokeStyle = color;
    ctx.stroke();
  }

  function fill(color: string, opacity: number): void {
    const alpha = ctx.globalAlpha;
    ctx.globalAlpha = alpha * opacity;
    ctx.fillStyle = color;
    ctx.fill();
    ctx.globalAlpha = alpha;
  }

  return { drawLayer, lotTitle };
}

function boxOf(points: readonly Pixel[]): [west: number, north: number, east: number, south: number] {
  let [west, north, east, south] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const [x, y] of points) {
    west = Math.min(west, x);
    north = Math.min(north, y);
    east = Math.max(east, x);
    south = Math.max(south, y);
  }
  return [west, north, east, south];
}

function hasRoom(ring: readonly Pixel[]): boolean {
  const [west, north, east, south] = boxOf(ring);
  return east - west > LABEL_PX && south - north > LABEL_PX;
}

const SQFT_PER_ACRE = 43_560;
const SQM_PER_HECTARE = 10_000;

/** "1.25 ac"; nothing for a sliver. */
function shortArea(sqft: number): string {
  const isMetric = CorvaneUnits.current().unit === "m";
  const size = isMetric ? (sqft * CorvaneUnits.metersPerFoot() ** 2) / SQM_PER_HECTARE : sqft / SQFT_PER_ACRE;
  return size < 0.01 ? "" : `${size.toFixed(size < 10 ? 2 : 1)} ${isMetric ? "ha" : "ac"}`;
}
