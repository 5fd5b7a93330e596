/** The recorded plan of 1964: four lots along the road, of which one was ever sold. */
import { recordOf } from "./clauses";
import type { DeedFile } from "./deed-pages";
import type { Deed } from "./deeds";
import { areaOf, cornerAt, type Point, wall } from "./land";
import { acres, longDate } from "./numbers";
import { box, lettering, line, type Page, pdfFile, type Spot } from "./pdf";
import { corner, type Naming, parcel } from "./words";

const [WIDTH, HEIGHT] = [792, 612];
const SCALE = 0.72; // points a foot: an inch to a hundred feet
const INK = "#22304f";
const PAPER = "#f4f6f4";

const spot = ({ e, n }: Point): Spot => [WIDTH / 2 + (e - 957) * SCALE, 330 + (n - 990) * SCALE];

const STAKE = wall(1004);

/** Lot 1 became a lot; the others were only ever lines on this plan. */
const LOTS: Point[][] = [
  ["C1", "C2", "E2", "E1"].map(cornerAt),
  [...["C2", "CB", "S1", "S4"].map(cornerAt), STAKE, cornerAt("E2")],
  [...["S4", "S3", "S2", "C4", "E4"].map(cornerAt), STAKE],
];

export function planFile(deed: Deed): DeedFile {
  const named: Naming[] = [parcel("LOT 1", "3-18"), corner("E2"), corner("C2"), corner("E1"), corner("C1")];
  const words = (text: string, at: Spot, size: number, align: "left" | "middle" | "right" = "middle") =>
    lettering(text, { at, size, align, colour: INK, font: "Helvetica" });
  const page: Page = {
    width: WIDTH,
    height: HEIGHT,
    drawing: [
      box(0, 0, WIDTH, HEIGHT, { fill: PAPER }),
      box(24, 24, WIDTH - 48, HEIGHT - 48, { stroke: INK, width: 1.6 }),
      ...LOTS.flatMap((around, i) => {
        const [x, y] = middleOf(around);
        return [
          line(around.map(spot), { stroke: INK, width: 1.1, close: true }),
          words(`LOT ${i + 1}`, [x, y], 14),
          words(`${acres(areaOf(around), 2)} ACRES`, [x, y - 14], 9),
          ...lengths(around, LOTS.slice(0, i).flat()),
        ];
      }),
      line(["S1", "S2"].map(cornerAt).map(spot), { stroke: INK, width: 1.1 }),
      words("R. TIBBET", spot({ e: 1063, n: 844 }), 8),
      ...named.slice(1).map(({ words: text, target }) => label(text, target.ids[0]!)),
      lettering("S H O R E   R O A D", {
        at: spot({ e: 880, n: 684 }),
        size: 12,
        turn: 4.4,
        align: "middle",
        colour: INK,
      }),
      words("PLAN OF CARROW ACRES", [WIDTH - 44, 118], 20, "right"),
      words("MOUNT DESERT, HANCOCK COUNTY, MAINE. LAND OF OLIVE CARROW", [WIDTH - 44, 101], 9, "right"),
      words(`${longDate(deed.signed).toUpperCase()}. SCALE 1 INCH = 100 FEET`, [WIDTH - 44, 88], 9, "right"),
      words(
        `HANCOCK REGISTRY OF DEEDS. ${recordOf(deed).replace("Book P", "Plan Book ").toUpperCase()}`,
        [WIDTH - 44, 44],
        9,
        "right",
      ),
      words(`RECEIVED ${longDate(deed.recorded).toUpperCase()}`, [40, 44], 9, "left"),
    ],
  };
  return {
    bytes: pdfFile("Plan of Carrow Acres", [page]),
    pages: 1,
    annotations: named.map(({ words: quote, target, certainty }) => ({ page: 1, quote, target, certainty })),
  };
}

function middleOf(around: readonly Point[]): Spot {
  const spots = around.map(spot);
  return [0, 1].map((axis) => spots.reduce((sum, at) => sum + at[axis as 0 | 1], 0) / spots.length) as unknown as Spot;
}

/** Each line's length, once. */
function lengths(around: readonly Point[], drawn: readonly Point[]): string[] {
  return around.flatMap((from, i) => {
    const to = around[(i + 1) % around.length]!;
    if (drawn.includes(from) && drawn.includes(to)) return [];
    const [a, b] = [spot(from), spot(to)];
    const turn = Math.atan2(b[1] - a[1], b[0] - a[0]);
    const isUpsideDown = Math.abs(turn) > Math.PI / 2 + 0.2;
    const off = isUpsideDown ? 11 : 5;
    const at: Spot = [(a[0] + b[0]) / 2 - off * Math.sin(turn), (a[1] + b[1]) / 2 + off * Math.cos(turn)];
    const feet = Math.hypot(to.e - from.e, to.n - from.n).toFixed(1);
    const degrees = (turn * 180) / Math.PI + (isUpsideDown ? 180 : 0);
    return [lettering(`${feet}'`, { at, size: 7.5, turn: degrees, align: "middle", colour: INK })];
  });
}

function label(text: string, id: string): string {
  const key = ["C1", "C2", "E1", "E2"].find((one) => cornerAt(one).id === id)!;
  const [x, y] = spot(cornerAt(key));
  const isNorth = key.startsWith("E");
  return lettering(text, { at: [x, y + (isNorth ? 9 : -26)], size: 8, align: "middle", colour: INK });
}
