/** A job of 2,000 drawn lots under the pointer and the hand, beside the same shapes as a town's GIS layer. */
import "../src/page/styles/index.css";
import { Chain } from "../src/chain";
import type { ChainDoc } from "../src/chain/types";
import { DeedMap } from "../src/deedmap";
import type { MapLayer } from "../src/deedmap/types";
import { gisLayer, PARCEL_FT, type Ring, townParcels } from "./made/town";
import { median, tell } from "./shared/figures";
import { frameTime, quiet } from "./shared/frames";

const LOTS = 2000;
const STEPS = 24;
const ROUNDS = 3;

/** Parcels as they are drawn by hand: neighbours share their monuments, and each is a lot of the chain. */
function drawnLots(parcels: readonly Ring[]): MapLayer {
  const ids = new Map(parcels.flat().map((at, i) => [String(at), { id: `m${i}`, at }]));
  const corners = parcels.map((ring) => ring.map((at) => ids.get(String(at))!.id));
  const ends = new Map(
    corners.flatMap((ring) =>
      ring.map((from, i) => {
        const to = ring[(i + 1) % ring.length]!;
        return [[from, to].sort().join(), { from, to }];
      }),
    ),
  );
  return {
    id: "lots",
    type: "lots",
    visible: true,
    monuments: [...ids.values()],
    lines: [...ends.values()].map((line, i) => ({ id: `l${i}`, ...line })),
    lots: corners.map((ring, i) => ({ line: `L${i}`, label: `Lot ${i + 1}`, corners: ring })),
  };
}

/** Every lot was granted in 1800. From 1900 on, one is sold each year. */
function chainOf(lots: number): ChainDoc {
  const lines = Array.from({ length: lots }, (_, i) => ({ id: `L${i}`, name: `Lot ${i + 1}`, from: null }));
  const deed = (line: string, date: string, grantee: string) => ({
    id: `${line}-${date}`,
    line,
    date,
    kind: "deed",
    grantee,
  });
  const events = lines.flatMap(({ id }, i) => {
    const sold = (i * 7) % lots;
    return [
      deed(id, "1800-05-01", "Nora Quist"),
      ...(sold < STEPS ? [deed(id, `${1900 + sold}-05-01`, "Peter Howe")] : []),
    ];
  });
  return { chain: "0.11", title: "Made-up town", rev: 1, lines, events, revisions: [] };
}

/** Of one step each. */
interface Times {
  hover: number;
  pan: number;
  timeline: number;
  letter: number;
}

/** The layer that the description is drawn in, beside a town's. */
const OWN: MapLayer = {
  id: "own",
  type: "lots",
  visible: true,
  monuments: [{ id: "m0", at: [0, 0] }],
  lines: [],
  lots: [],
};

async function timesOf(layers: MapLayer[]): Promise<Times> {
  const root = document.createElement("div");
  root.style.cssText = "position: fixed; inset: 0";
  document.body.replaceChildren(root);
  const map = DeedMap.create(root, {
    // biome-ignore lint/suspicious/noExplicitAny: whatever is asked for
    apiJSON: async (): Promise<any> => ({ path: "a.deedmap", mtime: 1, doc: { layers }, writable: true }),
    api: async () => new Response("{}"),
    toast: (text) => void console.error(text),
  });
  const middle = (PARCEL_FT * Math.sqrt(LOTS)) / 2;
  await map.open("a.deedmap", { view: { e: middle, n: middle, k: 850 / (2 * middle) } });
  await quiet(500);

  const canvas = root.querySelector("canvas")!;
  const point = (type: string, x: number, y: number) =>
    canvas.dispatchEvent(
      new PointerEvent(`pointer${type}`, { clientX: x, clientY: y, pointerId: 1, cancelable: true }),
    );
  const steps = async (move: (step: number) => void) => {
    const times: number[] = [];
    for (let step = 1; step <= STEPS; step++) times.push(await frameTime(() => move(step)));
    return median(times);
  };
  // What is under the pointer is looked up in one frame and lit in the next: either step has both in its time.
  const hover = await steps((step) => void point("move", 500 + step * 19, 400 + step * 3));
  await quiet(500);
  point("down", 600, 300);
  const pan = await steps((step) => void point("move", 600 + step * 5, 300 + step * 3));
  point("up", 600, 300);
  await quiet(500);
  map.setTimeline(graph, 1900);
  await quiet(500);
  const timeline = await steps((step) => void map.setTimeline(graph, 1900 + step));

  const editor = map.lotEditor!;
  editor.setOn(true);
  while (!editor.on) await quiet(50); // its code comes when it is first turned on
  editor.select("monument", "m0");
  editor.setTool("traverse");
  await quiet(500);
  const box = root.querySelector("textarea")!;
  const letter = await steps((step) => {
    box.value = `N 45 E 300 feet\n${"S 44 30 E 200 feet to a stake".slice(0, step)}`;
    box.dispatchEvent(new InputEvent("input"));
  });
  return { hover, pan, timeline, letter };
}

const graph = Chain.build(chainOf(LOTS));
const parcels = townParcels(LOTS);
const rounds: { ours: Times; reference: Times }[] = [];
for (let round = 0; round < ROUNDS; round++)
  rounds.push({ ours: await timesOf([drawnLots(parcels)]), reference: await timesOf([OWN, gisLayer(parcels)]) });
for (const [name, part, most] of [
  ["the pointer moves on to another", "hover", 4],
  ["a step of a pan", "pan", 4],
  ["a step of the timeline", "timeline", 30],
  ["a letter in Bearings", "letter", 3],
] as const) {
  const typical = (whose: "ours" | "reference") => median(rounds.map((round) => round[whose][part]));
  tell(`2,000 drawn lots: ${name}`, { ours: typical("ours"), reference: typical("reference") }, "as GIS lots", most);
}
document.title = "done";
