import type { MapContext } from "../context";
import type { MapColors } from "../state";
import type { MapLayer, Pixel, Placement, SceneLine, SceneMonument } from "../types";
import { apply, type Matrix } from "../view/transform";
import { type Edge, inLots, strokeEdges } from "./edges";
import { drawLabel, middleOf } from "./labels";
import { type Lit, litIn } from "./lit";
import type { LotModel, ModelLot } from "./lotmodel";
import type { Ink } from "./names";
import type { LotEdge, StoodLot } from "./standing";

const RADIUS = 3.4;

/** Paints one lots layer in one frame, from the ground up: its methods are called in their order. */
export class LotsPainter {
  private readonly surface: CanvasRenderingContext2D;
  private readonly colors: MapColors;
  private readonly toCanvas: Matrix;
  private readonly lit: Lit;
  /** Where monuments lie on the canvas, and those that are corners of what was drawn. */
  private readonly spots = new Map<string, Pixel>();
  private readonly corners = new Set<string>();
  private readonly drawnEdges = new Set<string>();
  /** Of a monument's mark. Seen from afar, full-sized marks would cover the lots. */
  private radius = RADIUS;

  constructor(
    private readonly map: MapContext,
    layer: MapLayer,
    placement: Placement,
    private readonly model: LotModel,
  ) {
    this.surface = map.surface;
    this.colors = map.st.colors!;
    this.toCanvas = map.layerMatrix(placement);
    this.lit = litIn(map.st, layer.id);
  }

  readonly ringOf = ({ ring }: ModelLot): Pixel[] => ring.map(([u, v]) => apply(this.toCanvas, u, v));

  /** Whether something with these points, widened, can be seen. */
  inSight(points: readonly Pixel[], margin = 12): boolean {
    const { x0, y0, x1, y1 } = this.map.sight();
    let [west, north, east, south] = [Infinity, Infinity, -Infinity, -Infinity];
    for (const [x, y] of points) {
      west = Math.min(west, x);
      north = Math.min(north, y);
      east = Math.max(east, x);
      south = Math.max(south, y);
    }
    return east >= x0 - margin && west <= x1 + margin && south >= y0 - margin && north <= y1 + margin;
  }

  /** Before the first instrument: only where today's lots will be. */
  withoutTitle(): void {
    const { surface, colors } = this;
    const rings = this.model.lots.map(this.ringOf);
    surface.save();
    surface.globalAlpha *= 0.6;
    surface.strokeStyle = colors.muted;
    surface.lineWidth = 1;
    surface.setLineDash([5, 5]);
    this.trace(rings);
    surface.stroke();
    surface.restore();
    const middle = middleOf(rings);
    if (middle) drawLabel(surface, middle, { name: ["No recorded title yet"] }, colors.muted, colors);
  }

  lot({ id, color, edges }: StoodLot, rings: readonly Pixel[][]): void {
    const { surface, colors } = this;
    if (!this.inSight(rings.flat())) return;
    const lit = this.lit.parcel.has(id);
    surface.save();
    surface.globalAlpha *= lit ? 0.2 : 0.08;
    surface.fillStyle = color;
    this.trace(rings);
    surface.fill();
    surface.restore();

    if (edges) this.strokeEdges(edges.divisions.map(this.edgeOf("approximate")), color, 1);
    else this.outlineUnion(rings, color);
    if (!lit) return;
    surface.save();
    surface.globalAlpha *= 0.9;
    if (edges) this.strokeEdges(edges.outside.map(this.edgeOf()), colors.sel, 5);
    else {
      surface.strokeStyle = colors.sel;
      surface.lineWidth = 3;
      this.trace(rings);
      surface.stroke();
    }
    surface.restore();
  }

  /** A band just outside the outlines taken together. Each outline is cut out of what can be painted on first. */
  private outlineUnion(rings: readonly Pixel[][], color: string): void {
    const { surface } = this;
    const { x0, y0, x1, y1 } = this.map.sight();
    surface.save();
    for (const ring of rings) {
      this.trace([ring]);
      surface.rect(x0, y0, x1 - x0, y1 - y0);
      surface.clip("evenodd");
    }
    surface.lineJoin = "round";
    surface.lineWidth = 5;
    surface.strokeStyle = color;
    this.trace(rings);
    surface.stroke();
    surface.restore();
  }

  /** Lots lit from another window that were part of a bigger one then. */
  litInside(lots: readonly StoodLot[]): void {
    const { lotHighlight } = this.map.st;
    if (lotHighlight?.kind !== "parcel") return;
    const drawn = new Set(lots.map(({ id }) => id));
    const wanted = new Set(lotHighlight.ids.filter((id) => !drawn.has(id)));
    const { surface, colors } = this;
    surface.save();
    surface.fillStyle = colors.sel;
    surface.strokeStyle = colors.sel;
    surface.lineWidth = 2.5;
    surface.setLineDash([6, 4]);
    const alpha = surface.globalAlpha;
    for (const shape of lots.flatMap(({ shapes }) => shapes)) {
      if (!wanted.has(shape.line ?? "")) continue;
      this.trace([this.ringOf(shape)]);
      surface.globalAlpha = alpha * 0.22;
      surface.fill();
      surface.globalAlpha = alpha;
      surface.stroke();
    }
    surface.restore();
  }

  /** The boundary lines standing on the date. An edge whose line was deleted is inked, but is no feature. */
  lines(lots: readonly StoodLot[]): SceneLine[] {
    const { surface, colors, model } = this;
    const scene: SceneLine[] = [];
    const plain: Edge[] = [];
    const lit: Edge[] = [];
    for (const edge of lots.flatMap(({ edges }) => edges?.outside ?? [])) {
      if (this.drawnEdges.has(edge.key)) continue;
      this.drawnEdges.add(edge.key);
      this.corners.add(edge.from).add(edge.to);
      const line = model.lines.get(edge.key);
      const drawn = this.edgeOf(line?.certainty)(edge);
      const { a, b } = drawn;
      (line && this.lit.line.has(line.id) ? lit : plain).push(drawn);
      if (!line) continue;
      const { id, name = "", certainty = "certain", why = "" } = line;
      scene.push({ id, name, certainty, why, a, b });
    }
    const lengths = [...plain, ...lit].map(({ a, b }) => Math.hypot(a[0] - b[0], a[1] - b[1])).sort((a, b) => a - b);
    this.radius = Math.min(RADIUS, (lengths[lengths.length >> 1] ?? 0) / 10);
    this.strokeEdges(plain, colors.text, 1.5);
    surface.save();
    surface.globalAlpha *= 0.35;
    this.strokeEdges(
      lit.map(({ a, b }) => ({ a, b })),
      colors.sel,
      10,
    );
    surface.restore();
    this.strokeEdges(lit, colors.sel, 2.6);
    return scene;
  }

  /** What a deed's words or an open card light though it doesn't stand on the date. It can't be pointed at. */
  litElsewhere(): void {
    const { colors, model, corners } = this;
    const { lotHighlight, lotCard } = this.map.st;
    if (!lotHighlight && !lotCard) return;
    if (this.lit.line.size) {
      const elsewhere = [...model.lines].filter(
        ([key, { id, from, to }]) =>
          this.lit.line.has(id) && !this.drawnEdges.has(key) && model.monuments.has(from) && model.monuments.has(to),
      );
      const edges = elsewhere.map(([key, { from, to }]) => this.edgeOf("approximate")({ key, from, to }));
      this.strokeEdges(edges, colors.sel, 3.2);
    }
    for (const id of this.lit.monument) {
      if (corners.has(id) || !model.monuments.has(id)) continue;
      const [x, y] = this.spotOf(id);
      this.glow([x, y]);
      this.rings([{ x, y }], 5.5, 1.8, colors.sel, colors.bg);
    }
  }

  /** The corners of what stands on the date: filled where the deeds place them surely. */
  monuments(): SceneMonument[] {
    const { colors, model } = this;
    const scene = [...this.corners].map((id): SceneMonument => {
      const { name, kind, certainty } = model.monuments.get(id)!;
      const [x, y] = this.spotOf(id);
      return { id, name: name || id, kind: kind || "", certainty: certainty || "certain", x, y };
    });
    const seen = scene.filter(({ x, y }) => this.inSight([[x, y]]));
    const isLit = ({ id }: SceneMonument) => this.lit.monument.has(id);
    this.marks(
      seen.filter((monument) => !isLit(monument)),
      this.radius,
      colors.text,
    );
    const lit = seen.filter(isLit);
    for (const { x, y } of lit) this.glow([x, y]);
    this.marks(lit, 4.6, colors.sel);
    return scene;
  }

  /** What names must keep clear of: the lines and monuments that stand on the date, but no division still to come. */
  inkOf(lots: readonly StoodLot[], monuments: readonly SceneMonument[]): Ink {
    const lines = lots.flatMap(({ edges, shapes }): [Pixel, Pixel][] => {
      if (edges) return edges.outside.map(({ from, to }) => [this.spotOf(from), this.spotOf(to)]);
      return shapes.map(this.ringOf).flatMap((ring) => ring.map((at, i) => [at, ring[(i + 1) % ring.length]!]));
    });
    return {
      lines,
      discs: monuments.map(({ x, y }) => [x, y]),
      radius: this.radius,
      origin: apply(this.toCanvas, 0, 0),
    };
  }

  /** An open ring where the deeds are less than sure, and a broken one where they leave it open. */
  private marks(monuments: readonly SceneMonument[], radius: number, ink: string): void {
    const { surface, colors } = this;
    this.rings(monuments, radius + 1.3, 2.4, colors.halo);
    const sure = monuments.filter(({ certainty }) => certainty === "certain");
    const open = monuments.filter(({ certainty }) => certainty !== "certain" && certainty !== "uncertain");
    const unsure = monuments.filter(({ certainty }) => certainty === "uncertain");
    const width = Math.min(1.4, radius / 2);
    this.rings(sure, radius, width, ink, ink);
    this.rings(open, radius, width, ink, colors.bg);
    surface.setLineDash([2.5, 2]);
    this.rings(unsure, radius, width, ink, colors.bg);
    surface.setLineDash([]);
  }

  private glow(at: Pixel): void {
    const { surface } = this;
    surface.save();
    surface.globalAlpha *= 0.3;
    surface.fillStyle = this.colors.sel;
    surface.beginPath();
    surface.arc(...at, 11, 0, 2 * Math.PI);
    surface.fill();
    surface.restore();
  }

  private rings(
    at: readonly { x: number; y: number }[],
    radius: number,
    width: number,
    ink: string,
    fill?: string,
  ): void {
    const { surface } = this;
    surface.strokeStyle = ink;
    surface.lineWidth = width;
    const add = (i: number) => {
      const { x, y } = at[i]!;
      surface.moveTo(x + radius, y);
      surface.arc(x, y, radius, 0, 2 * Math.PI);
    };
    inLots(surface, at.length, add, () => {
      if (fill) {
        surface.fillStyle = fill;
        surface.fill();
      }
      surface.stroke();
    });
  }

  private readonly edgeOf =
    (certainty?: string) =>
    ({ from, to }: LotEdge): Edge => ({ a: this.spotOf(from), b: this.spotOf(to), certainty });

  private spotOf(id: string): Pixel {
    let spot = this.spots.get(id);
    if (!spot) {
      spot = apply(this.toCanvas, ...this.model.monuments.get(id)!.at);
      this.spots.set(id, spot);
    }
    return spot;
  }

  private strokeEdges(edges: readonly Edge[], color: string, width: number): void {
    const seen = edges.filter(({ a, b }) => this.inSight([a, b]));
    if (seen.length) strokeEdges(this.surface, seen, color, width, this.colors);
  }

  private trace(rings: readonly (readonly Pixel[])[]): void {
    const { surface } = this;
    surface.beginPath();
    for (const ring of rings) {
      for (const [i, [x, y]] of ring.entries()) i ? surface.lineTo(x, y) : surface.moveTo(x, y);
      surface.closePath();
    }
  }
}
