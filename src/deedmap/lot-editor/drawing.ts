import { Chain } from "../../chain";
import { CorvaneUnits } from "../../geometry";
import { LOT_COLORS } from "../layers/layer";
import { MANY, recordsOf } from "../lots/drawn";
import { type Edge, edgeSub, inLots, strokeEdges } from "../lots/edges";
import { type Named, signOf, type Written } from "../lots/names";
import type { Feet, LotShape, MapLayer, Monument, Pixel } from "../types";
import type { Look } from "../view/pictures";
import { boxOf } from "../view/sight";
import { type Thing, type Things, widened } from "../view/things";
import { apply } from "../view/transform";
import type { Chosen, Editor } from "./editor";
import { lotId } from "./ids";
import { addRing, disc, drawMonuments, stroke, tint, trace } from "./marks";
import { type DrawnLot, isChosenLot, type LotRecords, type Mark, type PlacedLine } from "./records";
import { isGuessed, type TraversePoint } from "./traverse/points";

/** Paints the edited layer in place of the map. */
export interface Drawing {
  /** False for any other layer, and for one that the map still draws itself. */
  drawLayer(layer: MapLayer): boolean;
  /** What a lot is called: by the chain of title, else by its label, else by its id. */
  lotTitle(lot: LotShape): string;
}

/** Things of the layer where they lie on the canvas, those out of sight left out. */
type SeenLot = { lot: LotShape; outline: Feet[]; ring: Pixel[]; color: string; label: string; area: string };
type SeenLine = Edge & PlacedLine;

const MARK_PX = 4.5;
const NAMES_FROM_K = 0.6;
/** How far a mark or a name reaches from its place. */
const MARGIN_PX = 150;
/** How far what is pointed at glows. */
const GLOW_PX = 12;

export function create(editor: Editor): Drawing {
  const { host, st } = editor;
  const { deps } = host;

  function drawLayer(layer: MapLayer): boolean {
    if (!st.on || layer.id !== editor.layer()?.id) return false;
    const toCanvas = host.layerMatrix(layer.placement ?? {});
    const spot = ([e, n]: Feet): Pixel => apply(toCanvas, e, n);
    const records = editor.records();
    // Town parcels and control points keep the map's own manner: here they show what is touched, and what is drawn.
    const isReference = layer.source === "gis" || layer.source === "ngs";
    const shown = isReference ? touched(records) : records;
    for (const mark of records.marks) mark.at = spot(mark.monument.at);
    const look = () => lookOf(shown, spot);
    if (shown.lots.length <= MANY || host.st.view.k > NAMES_FROM_K) look().paint();
    else host.pictures.draw(st, stampOf(layer), layer.placement ?? {}, look);
    drawBand(records, spot);
    if (st.tool === "traverse") drawTraverse(editor.travPoints().points, spot);
    return !isReference;
  }

  /** All that the lots' look depends on, beside what the map itself asks for. */
  function stampOf(layer: MapLayer): unknown[] {
    const chain = deps.chainLots?.().flatMap(({ id, name }) => [id, name]) ?? [];
    const touched = [st.sel, st.over].flatMap((one) => [one?.kind, one?.id, one?.shape]);
    const units = [CorvaneUnits.current().unit, CorvaneUnits.metersPerFoot()];
    return [recordsOf(layer), chain.length, ...chain, ...units, ...touched, st.run, ...(st.ring ?? [])];
  }

  function lookOf(shown: Pick<LotRecords, "lots" | "lines" | "marks">, spot: (at: Feet) => Pixel): Required<Look> {
    const lots = seenLots(shown.lots, spot);
    const lines = seenLines(shown.lines);
    const marks = shown.marks.filter(({ at }) => isSeen([at]));
    const ink = { discs: marks.map(({ at }) => at), radius: MARK_PX, origin: spot([0, 0]) };
    let placed: (Written | null)[] | undefined;
    function names(clearOf: [Pixel, Pixel][] = []) {
      placed ??= host.placeNames(lots.map(namedAs), {
        ...ink,
        lines: [...lines.map(({ a, b }): [Pixel, Pixel] => [a, b]), ...clearOf],
      });
      return placed;
    }

    function paint(): void {
      const inked = lots.filter(({ ring }) => isSeen(ring)); // of a kept picture, only a part may be painted again
      tintLots(inked);
      drawLines(lines.filter(({ a, b }) => isSeen([a, b])));
      // Only now: the boundary lines would hide it.
      for (const { lot, ring } of inked) if (isSelLot(lot)) dashed([...ring, ring[0]!], 3, [7, 4]);
      drawMarks(marks.filter(({ at }) => isSeen([at])));
      const tags = host.st.view.k > NAMES_FROM_K ? nameMarks(marks) : [];
      for (const name of names(tags)) if (name) host.writeName(name);
    }

    function things(): Things {
      const things = new Map<unknown, Thing>();
      const add = (record: unknown, points: Pixel[], ...sign: unknown[]) =>
        things.set(record, { box: widened(boxOf([points]), GLOW_PX), sign });
      for (const [i, { lot, ring, color, outline }] of lots.entries()) {
        const name = names()[i];
        add(lot, ring, color, isTouchedLot(lot), isSelLot(lot), ...outline, ...(name ? signOf(name, ink) : []));
      }
      for (const { line, from, to, a, b, certainty } of lines) {
        const { id } = line;
        add(line, [a, b], certainty, isTouched("line", id), isSel("line", id), from.monument.at, to.monument.at);
      }
      for (const { monument, at } of marks)
        add(monument, [at], monument.certainty, isMarked(monument), isSel("monument", monument.id), monument.at);
      return things;
    }

    return { paint, things };
  }

  function tintLots(lots: readonly SeenLot[]): void {
    const plain = new Map(LOT_COLORS.map((color): [string, SeenLot[]] => [color, []]));
    for (const lot of lots) {
      if (!isTouchedLot(lot.lot)) plain.get(lot.color)!.push(lot);
      else {
        trace(host.ctx, lot.ring);
        tint(host.ctx, lot.color, isSelLot(lot.lot) ? 0.32 : 0.24);
      }
    }
    for (const [color, own] of plain) {
      const add = (i: number) => addRing(host.ctx, own[i]!.ring);
      inLots(host.ctx, own.length, add, () => tint(host.ctx, color, 0.16));
    }
  }

  const namedAs = ({ label, color, area, ring }: SeenLot): Named => {
    return { label, color, owner: "", since: area, rings: [ring], tag: null };
  };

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

  /** Whether anything with these points must be painted. */
  const isSeen = (points: readonly Pixel[]) => host.isWanted(widened(boxOf([points]), MARGIN_PX));

  function seenLots(lots: readonly DrawnLot[], spot: (at: Feet) => Pixel): SeenLot[] {
    const chain = new Map(deps.chainLots?.().map(({ id, name }, index) => [id, { name, index }]));
    const areaText = shortAreas();
    return lots.flatMap(({ id, lot, corners, ...drawn }, place) => {
      const outline = drawn.outline();
      const ring = corners.length ? corners.map(({ at }) => at) : outline.map(spot);
      if (!isSeen(ring)) return [];
      const own = chain.get(id);
      const color = LOT_COLORS[(own?.index ?? place) % LOT_COLORS.length]!;
      return {
        lot,
        outline,
        ring,
        color,
        label: titleOf(lot, own?.name),
        area: areaText(drawn.sqft(), drawn.isRough()),
      };
    });
  }

  const titleOf = (lot: LotShape, name?: string) => Chain.lotTitle(name || lot.label || lotId(lot));
  const lotTitle = (lot: LotShape) => titleOf(lot, deps.chainLots?.().find(({ id }) => id === lotId(lot))?.name);

  const seenLines = (lines: readonly PlacedLine[]): SeenLine[] =>
    lines
      .filter(({ from, to }) => isSeen([from.at, to.at]))
      .map(({ line, from, to }) => ({ line, from, to, certainty: line.certainty, a: from.at, b: to.at }));

  function drawLines(lines: readonly SeenLine[]): void {
    const { text, sel } = host.st.colors!;
    const isSelected = ({ line }: SeenLine) => isSel("line", line.id);
    const lit = lines.filter(({ line }) => isTouched("line", line.id)).map(({ a, b }) => ({ a, b }));
    host.ctx.save();
    host.ctx.globalAlpha *= 0.35;
    strokeEdges(host.ctx, lit, sel, 10, host.st.colors!);
    host.ctx.restore();
    const plain = lines.filter((line) => !isSelected(line));
    strokeEdges(host.ctx, plain, text, 2, host.st.colors!);
    strokeEdges(host.ctx, lines.filter(isSelected), sel, 3, host.st.colors!);
  }

  function drawMarks(marks: readonly Mark[]): void {
    const { text, sel, bg } = host.st.colors!;
    const isSelected = ({ monument }: Mark) => isSel("monument", monument.id);
    const plain = marks.filter((mark) => !isSelected(mark));
    host.ctx.save();
    host.ctx.globalAlpha *= 0.3;
    for (const { monument, at } of marks) if (isMarked(monument)) disc(host.ctx, at, 11, sel);
    host.ctx.restore();
    drawMonuments(host.ctx, plain, { radius: MARK_PX, ink: text, paper: bg });
    drawMonuments(host.ctx, marks.filter(isSelected), { radius: 5.5, ink: sel, paper: bg });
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

  /** What the next click would draw, from what was clicked before to the pointer, unless that was a finger. */
  function drawBand({ monuments }: LotRecords, spot: (at: Feet) => Pixel): void {
    const { ptr, tool, run, ring } = st;
    const clicked = tool === "line" && run ? [run] : tool === "lot" && ring ? ring : [];
    const corners = clicked.flatMap((id) => monuments.get(id) ?? []);
    if (!corners.length) return;
    dashed([...corners.map(({ at }) => spot(at)), ...(ptr ? [ptr] : [])], 2, [6, 5]);
    if (tool === "lot") tint(host.ctx, host.st.colors!.sel, 0.12);
  }

  /** The typed calls, as they would be drawn: a guessed one runs in jags. */
  function drawTraverse(points: readonly TraversePoint[], spot: (at: Feet) => Pixel): void {
    const spots = points.map(({ at }) => spot(at));
    for (const certainty of ["certain", "uncertain"]) {
      host.ctx.beginPath();
      for (const [i, to] of spots.entries())
        if (i && isGuessed(points, i) === (certainty === "uncertain"))
          edgeSub(host.ctx, ...spots[i - 1]!, ...to, certainty);
      stroke(host.ctx, host.st.colors!.sel, 2.5, certainty === "certain" ? [8, 5] : []);
    }
    for (const at of spots.slice(1)) disc(host.ctx, at, 3.5, host.st.colors!.sel);
  }

  function dashed(points: readonly Pixel[], width: number, dash: number[]): void {
    trace(host.ctx, points);
    stroke(host.ctx, host.st.colors!.sel, width, dash);
  }

  return { drawLayer, lotTitle };
}

const SQFT_PER_ACRE = 43_560;
const SQM_PER_HECTARE = 10_000;

/** Writes areas as "1.25 ac", and a sliver's not at all. */
function shortAreas(): (sqft: number | null, isRough: boolean) => string {
  const isMetric = CorvaneUnits.current().unit === "m";
  const unit = isMetric ? SQM_PER_HECTARE / CorvaneUnits.metersPerFoot() ** 2 : SQFT_PER_ACRE;
  return (sqft, isRough) => {
    if (sqft === null) return "its sides cross";
    const size = sqft / unit;
    return size < 0.01 ? "" : `${isRough ? "about " : ""}${size.toFixed(size < 10 ? 2 : 1)} ${isMetric ? "ha" : "ac"}`;
  };
}
