/** The map panned and zoomed, beside OpenLayers drawing the same shapes in its canvas. */
import Feature from "ol/Feature";
import LineString from "ol/geom/LineString";
import Polygon from "ol/geom/Polygon";
import VectorLayer from "ol/layer/Vector";
import OpenLayersMap from "ol/Map";
import Projection from "ol/proj/Projection";
import VectorSource from "ol/source/Vector";
import Stroke from "ol/style/Stroke";
import Style from "ol/style/Style";
import View from "ol/View";
import "../src/page/styles/index.css";
import { DeedMap } from "../src/deedmap";
import { DXF } from "../src/deedmap/dxf";
import type { MapDoc, MapLayer, MapView } from "../src/deedmap/types";
import { CorvaneUnits } from "../src/geometry";
import type { ApiJSON } from "../src/store/types";
import { DRAWING_FT, madeUpDrawing } from "./made/drawing";
import { madeUpPlan } from "./made/plan";
import { gisLayer, PARCEL_FT, townParcels } from "./made/town";
import { median, tell, tellWithin, timeOf, typicalTime } from "./shared/figures";
import { frameTime, quiet } from "./shared/frames";

/**
 * Opening is timed once, up to a frame after it has resolved; pan and zoom are each the median
 * over the steps of one gesture.
 */
interface Times {
  first: number;
  pan: number;
  zoom: number;
}

/** A map on the page, as a hand moves it. */
interface Moved {
  press(): void;
  /**
   * Both distances count from where the press was, not from the step before.
   */
  drag(dx: number, dy: number): void;
  letGo(): void;
  zoom(factor: number): void;
}

const STEPS = 16;
const ROUNDS = 3;

function newRoot(): HTMLElement {
  const root = document.createElement("div");
  root.style.cssText = "position: fixed; inset: 0";
  document.body.replaceChildren(root);
  return root;
}

/**
 * Opens a map on an emptied page, then pans and zooms it one frame at a time. The quiet spells
 * between keep work left over from one part out of the times of the next.
 */
async function timesOf(open: (root: HTMLElement) => Promise<Moved>): Promise<Times> {
  const root = newRoot();
  let map!: Moved;
  const first = await timeOf(async () => {
    map = await open(root);
    await frameTime(() => {});
  });
  await quiet(500);
  map.press();
  const pans: number[] = [];
  for (let step = 1; step <= STEPS; step++) pans.push(await frameTime(() => map.drag(step * 5, step * 3)));
  map.letGo();
  await quiet(500);
  const zooms: number[] = [];
  // Steps 1 to 3 zoom in, 4 to 7 out, 8 to 11 in, 12 to 15 out and 16 in: eight each way, so the
  // scale never strays beyond 1.1 cubed and ends where it began.
  for (let step = 1; step <= STEPS; step++) zooms.push(await frameTime(() => map.zoom(step % 8 < 4 ? 1.1 : 1 / 1.1)));
  await quiet(500);
  return { first, pan: median(pans), zoom: median(zooms) };
}

/** The map with these layers, of which each is read from a copy of the file. */
async function open(root: HTMLElement, layers: MapLayer[], view: MapView, file?: { name: string; url: string }) {
  const doc: MapDoc = { deedmap: "0.1", layers: layers.map((layer) => ({ ...layer })) }; // records of its own, as a file read again gives
  // Every layer's id leads to the same address, so one file serves them all.
  const files = file && Object.fromEntries(layers.map(({ id }) => [id, { path: file.name, ...file }]));
  let waiting = layers.length;
  let isReady = () => {};
  // The resolver is taken out of the promise before the map exists, because the map's callback
  // needs it. The last layer to report brings the count to zero and resolves it.
  const ready = new Promise<void>((resolve) => (isReady = resolve));
  const map = DeedMap.create(root, {
    apiJSON: (async () => ({ path: "a.deedmap", mtime: 1, doc, files })) as ApiJSON,
    api: async () => new Response("{}"),
    toast: (text) => void console.error(text),
    onLayerReady: () => void (--waiting || isReady()),
  });
  await map.open("a.deedmap", { view });
  // Waited for only when there is a file to read; layers that carry their own lines are not waited
  // for here.
  if (file) await ready;
}

const ours = (layer: MapLayer, view: MapView, url?: string) => async (root: HTMLElement) => {
  await open(root, [layer], view, url ? { name: "a.dxf", url } : undefined);
  const canvas = root.querySelector("canvas")!;
  const { left, top } = canvas.getBoundingClientRect();
  // Gestures start 300 pixels right of and 200 below the canvas's corner, and are given in window
  // coordinates as real events have them.
  const at = (x: number, y: number) => ({ clientX: left + 300 + x, clientY: top + 200 + y, cancelable: true });
  const point = (type: string, x = 0, y = 0) =>
    canvas.dispatchEvent(new PointerEvent(`pointer${type}`, { ...at(x, y), pointerId: 1 }));
  return {
    press: () => void point("down"),
    drag: (dx: number, dy: number) => void point("move", dx, dy),
    // Lets go at the last step's place, 80 across and 48 down, so that the release itself moves
    // nothing.
    letGo: () => void point("up", STEPS * 5, STEPS * 3),
    // Turns a factor into wheel travel by inverting factor = e^(-0.0015 × deltaY): 1.1 gives about
    // -63.5, and 1 / 1.1 gives 63.5.
    zoom: (factor: number) =>
      void canvas.dispatchEvent(new WheelEvent("wheel", { ...at(0, 0), deltaY: -Math.log(factor) / 0.0015 })),
  };
};

type Shape = InstanceType<typeof LineString | typeof Polygon>;

const theirs =
  (shapes: () => Shape[] | Promise<Shape[]>, width: number, { e, n, k }: MapView) =>
  async (target: HTMLElement) => {
    // The shapes are made here, within the timed opening, rather than by the caller beforehand.
    const features = (await shapes()).map((shape) => new Feature(shape));
    const style = new Style({ stroke: new Stroke({ color: "#667788", width }) });
    const projection = new Projection({ code: "flat", units: "m" });
    // MapView's k is pixels to a foot, while a resolution is map units to a pixel, hence the
    // inverse. Leaving the resolution unconstrained lets steps of 1.1 land between whole zoom
    // levels.
    const view = new View({ projection, center: [e, n], resolution: 1 / k, constrainResolution: false });
    const layers = [new VectorLayer({ source: new VectorSource({ features }), style })];
    const map = new OpenLayersMap({ target, layers, view, controls: [] });
    await new Promise((resolve) => map.once("rendercomplete", resolve));
    return {
      press: () => view.beginInteraction(),
      // Worked out from the starting centre, as the distances are from the press. Dragging right
      // moves the centre west: at 0.0708 pixels to a foot, 80 pixels are about 1,129 feet. Screen
      // y grows downward and north upward, so dy has the other sign.
      drag: (dx: number, dy: number) => view.setCenter([e - dx / k, n + dy / k]),
      letGo: () => view.endInteraction(),
      zoom(factor: number) {
        view.beginInteraction();
        view.adjustResolution(1 / factor);
        view.endInteraction();
      },
    };
  };

type Open = Parameters<typeof timesOf>[0];

/**
 * The two sides take turns within each round, so that a machine growing slower or faster weighs on
 * both alike. Each figure told is the median over the rounds.
 */
async function compare(what: string, ours: Open, theirs: Open): Promise<void> {
  const rounds: { ours: Times; reference: Times }[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    rounds.push({ ours: await timesOf(ours), reference: await timesOf(theirs) });
  }
  for (const [name, part] of [
    ["first picture", "first"],
    ["a step of a pan", "pan"],
    ["a step of a zoom", "zoom"],
  ] as const) {
    const typical = (whose: "ours" | "reference") => median(rounds.map((round) => round[whose][part]));
    tell(`${what}: ${name}`, { ours: typical("ours"), reference: typical("reference") }, "OpenLayers", 1);
  }
}

/** Looks at a square of land as a whole. */
const whole = (feet: number): MapView => ({ e: feet / 2, n: feet / 2, k: 850 / feet });

for (const count of [10_000, 100_000]) {
  const parcels = townParcels(count);
  // The side of the town's square: 10,000 lots make 100 by 100, so 12,000 feet, which the view
  // fits into 850 pixels.
  const view = whole(PARCEL_FT * Math.sqrt(count));
  // OpenLayers wants a ring closed by its first corner again; a Ring leaves that corner out.
  const polygons = () => parcels.map((ring) => new Polygon([[...ring, ring[0]!]]));
  await compare(`${count.toLocaleString("en")} GIS lots`, ours(gisLayer(parcels), view), theirs(polygons, 1, view));
}

/**
 * No texts, because the reference draws only paths and both sides must have the same work.
 */
const drawing = madeUpDrawing({ polylines: 10_000, vertices: 20, texts: 0 });
const placed = { visible: true, locked: true, placement: { e: 0, n: 0, scale: 1 } };
const cad: MapLayer = { id: "cad", type: "cad", src: "a.dxf", ...placed };
const file = URL.createObjectURL(new Blob([drawing]));
/**
 * Fetches and parses the same file anew at each opening, so that the reference's first picture
 * includes reading it.
 */
const paths = async () => {
  const { entities } = DXF.parse(await (await fetch(file)).text());
  return entities.flatMap((entity) => (entity.type === "path" ? new LineString(entity.pts) : []));
};
const view = whole(DRAWING_FT);
await compare("A drawing of 200,000 vertices", ours(cad, view, file), theirs(paths, 1.3, view));

/**
 * Each distance differs, from 0 to about 13,699, so no answer can serve twice.
 */
const labels = await typicalTime(() => {
  for (let i = 0; i < 10_000; i++) CorvaneUnits.dist(i * 1.37);
});
tellWithin("10,000 distances written", labels, 100);

/**
 * Neither is a standard global: whoever launches the browser has to supply both, or this part
 * throws.
 */
const { browserMemory, gc } = globalThis as unknown as { browserMemory(): Promise<number>; gc(): void };
/**
 * 10,800 by 7,200 pixels at one bit each: 1,350 bytes a row, about 9.7 MB in the file.
 */
const scan = URL.createObjectURL(madeUpPlan(36 * 300, 24 * 300));
const plans = Array.from(
  { length: 12 },
  (_, i): MapLayer => ({ ...cad, id: `plan-${i}`, type: "raster", placement: { e: 900 * i, n: 0, scale: 0.08 } }),
);
// Clears what the comparisons above left behind; otherwise its later release would be subtracted
// from what the plans take.
gc();
const before = await browserMemory();
// The plans start 900 feet apart, so at a tenth of a pixel to the foot their starts span 990
// pixels, with the view centred near the middle.
await open(newRoot(), plans, { e: 5000, n: 0, k: 0.1 }, { name: "plan.tif", url: scan });
await quiet(3000);
gc();
await quiet(500);
// The two that were drawn last take 640 MB of it.
tellWithin("A dozen scanned plans of 36 by 24 inches: memory", (await browserMemory()) - before, 1200, "MB");
document.title = "done";
