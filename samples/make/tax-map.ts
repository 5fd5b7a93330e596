/** Tax Map 3, drawn as assessors' sheets are: an inch to a hundred feet, and a foot or two off here and there. */
import { areaOf, cornerAt, lots, type Point, ROAD, SHORE } from "./land";
import { acres } from "./numbers";
import { box, circle, lettering, line, type Page, type Pen, type Spot, widthOf } from "./pdf";

const [WIDTH, HEIGHT] = [1728, 1296]; // 24 by 18 inches
/**
 * An inch is 72 points and stands for 100 feet, so a point is about 1.39 feet and the sheet spans
 * 2400 by 1800 feet of ground.
 */
const FEET_PER_POINT = 100 / 72;
/**
 * The map point that falls at the middle of the sheet. With the spans above, the sheet reaches
 * from 300 feet west to 2100 east, and from 352 south to 1448 north.
 */
const CENTRE: Point = { e: 900, n: 548 };

/** Where the sheet lies on the map. */
export const placement = { ...CENTRE, rotation: 0, scale: FEET_PER_POINT };

/**
 * The bar's lower left corner, in points from the sheet's bottom left. The calibration counts from
 * the top instead, and so subtracts from HEIGHT; its 5 is half the bar's height in scaleBar.
 */
const BAR: Spot = [320, 116];
/**
 * At 100 feet to 72 points this makes a bar 288 points long, from x 320 to 608, and the
 * calibration derives its two ends from the same figures.
 */
const BAR_FEET = 400;
/**
 * The middle of the arrow's circle. The calibration points at the foot of the shaft, 34 points
 * lower, so northArrow must keep its shaft starting there.
 */
const ARROW: Spot = [210, 258];

/** How its scale and north were found, from the bar and the arrow that are drawn on it. */
export const calibration = {
  method: "manual",
  size_method: "scale-bar",
  rotation_method: "north-arrow",
  feet_per_unit: FEET_PER_POINT,
  north_bearing: 0,
  found_at: "2025-03-05T15:32:00.000Z",
  scale_bar: {
    from: 0,
    to: BAR_FEET,
    unit: "feet",
    bar_feet: BAR_FEET,
    bar_units: BAR_FEET / FEET_PER_POINT,
    at: [BAR[0], BAR[0] + BAR_FEET / FEET_PER_POINT].map((x) => [x, HEIGHT - BAR[1] - 5]),
  },
  north_arrow: { bearing: 0, at: [ARROW[0], HEIGHT - ARROW[1] + 34] },
};

/** The corners that the lots are tied to the sheet by. */
export const TIED = ["A0", "A3", "A6", "C0", "C5", "E0", "E2", "E5"];

/** The sheet was traced from an air photograph: nothing on it is quite where the deeds have it. */
const slip = ({ e, n }: Point): Point => ({ e: 1.6 * Math.sin(n / 170), n: 1.4 * Math.cos(e / 230) });

/** Of the tied corners' slips, the shift and the turn they have in common: the sheet was laid where these are none. */
const common = (() => {
  // This runs while the module loads, so TIED and slip have to be defined above it.
  const at = TIED.map(cornerAt);
  const slips = at.map(slip);
  const mean = (points: Point[]): Point => ({
    e: points.reduce((sum, { e }) => sum + e, 0) / points.length,
    n: points.reduce((sum, { n }) => sum + n, 0) / points.length,
  });
  const [middle, shift] = [mean(at), mean(slips)];
  // Each corner's offset from the middle is crossed with its slip, which picks out the part of the
  // slip that goes round the middle, counterclockwise being positive. The mean slip need not be
  // taken off first, because the offsets add up to zero.
  const across = at.reduce((sum, { e, n }, i) => sum + (e - middle.e) * slips[i]!.n - (n - middle.n) * slips[i]!.e, 0);
  // Dividing by the squared distances gives the best common turn in radians, good for small
  // angles. A single corner 100 feet east of the middle that slipped 1 foot north would give 100 /
  // 10000 = 0.01.
  const turn = across / at.reduce((sum, { e, n }) => sum + (e - middle.e) ** 2 + (n - middle.n) ** 2, 0);
  return { middle, shift, turn };
})();

/**
 * Where a true map point is drawn, still in feet: its own slip is added, then the common shift and
 * turn are taken back out. What remains averages to nothing over the tied corners, so placement
 * can name CENTRE and a rotation of 0 and still fit. Whatever is placed by map feet has to come
 * through here, or it would stand off from the lines beside it.
 */
function traced(at: Point): Point {
  const { middle, shift, turn } = common;
  const { e, n } = slip(at);
  return { e: at.e + e - shift.e + turn * (at.n - middle.n), n: at.n + n - shift.n - turn * (at.e - middle.e) };
}

/**
 * Map feet to points from the sheet's bottom left, with y going up. A point traced to CENTRE lands
 * at 864, 648, and one 100 feet further east at 936, 648.
 */
const spot = (at: Point): Spot => {
  const { e, n } = traced(at);
  return [WIDTH / 2 + (e - CENTRE.e) / FEET_PER_POINT, HEIGHT / 2 + (n - CENTRE.n) / FEET_PER_POINT];
};

/** A corner on the sheet, in points from its top left, and how far from the corner itself that lies, in feet. */
export function tieOf(key: string): { at: [number, number]; miss: number } {
  // The miss is measured in feet between the true corner and its traced place, before the sheet
  // position is rounded to thousandths of a point, so that rounding is not part of it.
  const corner = cornerAt(key);
  const [x, y] = spot(corner);
  const there = traced(corner);
  const round = (number: number) => Number(number.toFixed(3));
  return {
    at: [round(x), round(HEIGHT - y)],
    miss: Number(Math.hypot(there.e - corner.e, there.n - corner.n).toFixed(8)),
  };
}

const INK = "#1c1c1c";
const BLUE = "#3d6f8e";
const WATER = "#dfeaf0";
/**
 * A long dash and a short one by turns: 7 points drawn, 3 left out, 1.5 drawn, 3 left out. The
 * legend uses this same pen, so its sign follows any change.
 */
const NEXT_SHEET: Pen = { stroke: "#777777", width: 0.6, dash: [7, 3, 1.5, 3] };
const BUILDING: Pen = { stroke: "#8a8a8a", fill: "#ececec", width: 0.6 };
/**
 * The inner frame line, 42 points in from each edge. The sea closes along its foot, and the sheet
 * references and the title block are placed from it.
 */
const FRAME = { left: 42, bottom: 42, right: WIDTH - 42, top: HEIGHT - 42 };

/**
 * The order is the order of painting. Water goes first so that lines and words lie over it, and
 * buildings cover the lot lines they stand on. Whatever runs off the sheet must come before frame,
 * whose white margins cut it off; the title block and the other furniture come after it.
 */
export function taxMap(): Page {
  return {
    width: WIDTH,
    height: HEIGHT,
    drawing: [
      ...water(),
      ...brook(),
      ...roads(),
      ...neighbours(),
      ...lots.flatMap(outline),
      ...buildings(),
      ...lots.flatMap(numberAndArea),
      ...frontages(),
      ...frame(),
      ...titleBlock(),
      ...northArrow(ARROW),
      ...scaleBar(BAR),
      ...sheetIndex([118, 92]),
      ...legend([900, 132]),
    ],
  };
}

/** High-water mark from one edge of the sheet to the other, with the small turns that no deed tells. */
function shoreline(): Spot[] {
  // Points that carry the shore past the surveyed corners. The outermost two fall at about x 29
  // and x 1699, outside the frame at 42 and 1686, so the line is seen to run right up to it.
  const ends = {
    west: { e: -260, n: 262 },
    mid: { e: -60, n: 214 },
    east: { e: 1790, n: 300 },
    out: { e: 2060, n: 236 },
  };
  const turns = [ends.west, ends.mid, ...SHORE.split(" ").map(cornerAt), ends.east, ends.out].map(spot);
  // Each stretch gives its first point and three more between; the last turn has no stretch after
  // it and gives only itself. So 5 turns would make 17 points.
  return turns.flatMap((from, i) => {
    const to = turns[i + 1];
    if (!to) return [from];
    const between = [0.25, 0.5, 0.75].map((part, k): Spot => {
      // The bulge is at most 3.4 points, under 5 feet, and is set off at right angles to the
      // stretch. It comes from sines of the position in the list and not from chance, so each run
      // draws the same shore.
      const bulge = 3.4 * Math.sin(i * 2.4 + k * 2.1);
      const length = Math.hypot(to[0] - from[0], to[1] - from[1]);
      return [
        from[0] + part * (to[0] - from[0]) - (bulge * (to[1] - from[1])) / length,
        from[1] + part * (to[1] - from[1]) + (bulge * (to[0] - from[0])) / length,
      ];
    });
    return [from, ...between];
  });
}

function water(): string[] {
  const shore = shoreline();
  // The shore runs from west to east, so the polygon goes on to the frame's lower right corner,
  // then the lower left, and closes. Listed the other way round, the two corners would make it
  // cross itself.
  const sea = [...shore, [FRAME.right, FRAME.bottom] as const, [FRAME.left, FRAME.bottom] as const];
  // Water lines: the shore moved straight down, not outwards. The gaps widen, from 6 to 9.5
  // points, and the pen thins from 0.45 to 0.21, so they fade towards open water.
  const rings = [5, 11, 18.5, 28].map((off, i) =>
    line(
      shore.map(([x, y]): Spot => [x, y - off]),
      { stroke: BLUE, width: 0.45 - i * 0.08, smooth: true },
    ),
  );
  const name = (words: string, at: Spot, size: number, turn = 0) =>
    lettering(words, { at, size, turn, font: "Times-Italic", colour: BLUE, align: "middle" });
  // The sea is filled without a stroke, since its sides along the frame are no shore; the
  // high-water mark is then inked over the fill and the water lines.
  return [
    line(sea, { fill: WATER, close: true }),
    ...rings,
    line(shore, { stroke: INK, width: 1.5, smooth: true }),
    name("W E S C O M B E   C O V E", spot({ e: 985, n: 262 }), 15, 12),
    name("E A S T E R N   W A Y", spot({ e: 880, n: -62 }), 30),
    name("Thurlby’s Point", spot({ e: 1462, n: 118 }), 14),
    name("High-water mark", spot({ e: 560, n: 84 }), 8, 6),
  ];
}

/** It comes down from the common land, under the road, to the head of the Cove. */
function brook(): string[] {
  // Listed downstream, in map feet. The first bend, at 1460 north, is above the sheet's top edge
  // at 1448, so the brook comes in from beneath the frame.
  const bends: [e: number, n: number][] = [
    [905, 1460],
    [918, 1340],
    [884, 1236],
    [934, 1130],
    [906, 1010],
    [950, 880],
    [938, 760],
    [960, 690],
    [996, 600],
    [982, 500],
    [965, 402],
  ];
  const name = { at: spot({ e: 921, n: 935 }), size: 9, turn: -66, font: "Times-Italic", colour: BLUE } as const;
  return [
    line(
      bends.map(([e, n]) => spot({ e, n })),
      { stroke: BLUE, width: 0.9, smooth: true },
    ),
    lettering("Pellow Run", { ...name, align: "middle" }),
  ];
}

function roads(): string[] {
  // A road side is prolonged at both ends, each in the direction of its own last stretch. It needs
  // two points at least, which the casts take for granted.
  const far = (side: Point[]): Point[] => {
    const [first, second] = side as [Point, Point];
    const [before, last] = side.slice(-2) as [Point, Point];
    return [beyond(second, first, 460), ...side, beyond(before, last, 420)];
  };
  const along = (at: Point, words: string, size: number, turn: number) =>
    lettering(words, { at: spot(at), size, turn, font: "Helvetica-Bold", colour: INK, align: "middle" });
  return [
    line(far(ROAD.south).map(spot), { stroke: INK, width: 1 }),
    line(far(ROAD.north).map(spot), { stroke: INK, width: 1 }),
    along({ e: 560, n: 703 }, "S H O R E     R O A D", 13, 4.4),
    along({ e: 1430, n: 826 }, "S H O R E     R O A D", 13, 11.3),
    along({ e: 30, n: 662 }, "to the Harbor", 7.5, 4.4),
    along({ e: 1800, n: 900 }, "to Otter Ledge", 7.5, 11.3),
  ];
}

/**
 * The point a number of feet past the second point, on the line from the first. From 0, 0 through
 * 300, 400 and 250 feet on, the part is 250 / 500 and the result 450, 600. The two points must
 * differ, or the division is by zero.
 */
function beyond(from: Point, to: Point, feet: number): Point {
  const part = feet / Math.hypot(to.e - from.e, to.n - from.n);
  return { e: to.e + part * (to.e - from.e), n: to.n + part * (to.n - from.n) };
}

/** The lines that run on into the next sheets, and the lots there. */
function neighbours(): string[] {
  // The far ends given below lie outside the frame, where the white margins hide them, so each
  // line seems to run on into the next sheet.
  const stub = (...points: Point[]) => line(points.map(spot), NEXT_SHEET);
  // These words keep to the frame and so take a spot in points, with just one coordinate worked
  // out from map feet; the lot numbers below take map feet for both.
  const sheet = (words: string, at: Spot, turn = 0) =>
    lettering(words, { at, size: 12, turn, font: "Helvetica-Bold", colour: "#777777", align: "middle" });
  const lot = (number: string, at: Point) =>
    lettering(number, { at: spot(at), size: 14, font: "Helvetica", colour: "#777777", align: "middle" });
  const [wallWest, wallEast] = [cornerAt("E0"), cornerAt("E5")];
  return [
    stub(wallWest, { e: 366, n: 1420 }),
    stub(wallWest, { e: -270, n: 1150 }),
    stub(wallEast, { e: 1488, n: 1420 }),
    stub(wallEast, { e: 2075, n: 1440 }),
    lot("10", { e: 0, n: 420 }),
    lot("9", { e: 90, n: 920 }),
    lot("22", { e: 1790, n: 560 }),
    lot("23", { e: 1790, n: 1130 }),
    sheet("SEE MAP 2", [FRAME.left + 20, spot({ e: 0, n: 820 })[1]], 90),
    sheet("SEE MAP 4", [FRAME.right - 12, spot({ e: 0, n: 760 })[1]], 90),
    sheet("SEE MAP 7", [spot({ e: 930, n: 0 })[0], FRAME.top - 22]),
  ];
}

const outline = ({ corners }: (typeof lots)[number]): string[] => {
  const shore = new Set(SHORE.split(" "));
  return corners.flatMap((from, i) => {
    const to = corners[(i + 1) % corners.length]!;
    // A side between two shore corners is left out because water has already drawn the winding
    // high-water mark there, and a straight line would cut across it. A side with one end on the
    // shore is still drawn.
    if (shore.has(from) && shore.has(to)) return [];
    return [line([cornerAt(from), cornerAt(to)].map(spot), { stroke: INK, width: 0.9 })];
  });
};

function buildings(): string[] {
  // The place given is the corner the house turns about, not its middle; sizes are in feet and the
  // turn in degrees counterclockwise. The first house, 46 feet wide and turned -8, has its next
  // corner near 291.6, 239.6. A negative depth builds the other way: the wharf's 84 feet run south
  // and a little west from its place.
  const house = (e: number, n: number, width: number, depth: number, turn: number) => {
    const angle = (turn * Math.PI) / 180;
    const wall = (x: number, y: number): Point => ({
      e: e + x * Math.cos(angle) - y * Math.sin(angle),
      n: n + x * Math.sin(angle) + y * Math.cos(angle),
    });
    // The corners go round the house in order; in any other order the closed line would cross
    // itself.
    const walls = [wall(0, 0), wall(width, 0), wall(width, depth), wall(0, depth)].map(spot);
    return line(walls, { ...BUILDING, close: true });
  };
  return [
    house(246, 246, 46, 30, -8),
    house(470, 246, 34, 26, 6),
    house(508, 600, 32, 26, 4),
    house(700, 596, 44, 28, 4),
    house(762, 560, 52, 34, 4),
    house(905, 520, 62, 30, 28),
    house(1152, 628, 40, 26, 11),
    house(1440, 290, 30, 30, 40),
    house(1082, 812, 34, 24, 11),
    house(480, 800, 34, 26, 4),
    house(700, 814, 32, 26, 4),
    house(704, 1066, 34, 24, 4),
    house(1180, 914, 36, 26, 11),
    house(1420, 930, 36, 26, 11),
    house(1046, 398, 12, -84, -22), // the wharf
  ];
}

/** Where a lot's number stands: clear of its middle, which the map window labels. */
const NUMBERS: Record<string, [e: number, n: number]> = {
  "3-11": [286, 560],
  "3-12": [432, 432],
  "3-12-1": [585, 650],
  "3-13": [800, 640],
  "3-14": [1040, 690],
  "3-15": [1212, 704],
  "3-16": [1430, 730],
  "3-17": [500, 1120],
  "3-18": [654, 776],
  "3-18-1": [654, 1184],
  "3-19": [1018, 892],
  "3-20": [1190, 1190],
  "3-21": [1400, 1230],
};

function numberAndArea(lot: (typeof lots)[number]): string[] {
  const at = NUMBERS[lot.id];
  // A lot with no entry in NUMBERS gets the hook, at this one fixed place. That is meant for
  // 3-14-1, so a new lot needs an entry of its own or it will be drawn as a hook too.
  if (!at) return [hookAt(spot({ e: 1092, n: 440 }))];
  const [x, y] = spot({ e: at[0], n: at[1] });
  // Areas are reckoned from the true corners, not from the traced ones, so the slips of the sheet
  // do not alter them. Lot 3-15 carries the area of 3-14-1 as well, the two being taxed as one.
  const area = areaOf(lot.corners.map(cornerAt)) + (lot.id === "3-15" ? wharfArea() : 0);
  const number = lot.name.replace("Lot ", "");
  return [
    lettering(number, { at: [x, y], size: 19, font: "Helvetica-Bold", align: "middle", colour: INK }),
    lettering(`${acres(area, 1)} Ac.`, { at: [x, y - 11], size: 8.5, align: "middle", colour: INK }),
  ];
}

/**
 * Lot 3-14-1 must stay among the lots: without it this throws when the number of 3-15 is drawn.
 */
const wharfArea = () => areaOf(lots.find(({ id }) => id === "3-14-1")!.corners.map(cornerAt));

/** The assessors' sign that two parcels are taxed as one. */
function hookAt([x, y]: Spot): string {
  // The sign is 19 points wide and 10 high about the given spot, which lets the legend set it in
  // line with its other signs.
  const bends: Spot[] = [
    [x - 9, y + 5],
    [x - 2, y + 5],
    [x + 3, y - 5],
    [x + 10, y - 5],
  ];
  return line(bends, { stroke: INK, width: 1.1 });
}

/** The lots' lengths along the road, inside their lines. */
function frontages(): string[] {
  // Two corner keys, and how many points to the left of the way from the first to the second the
  // figure stands; a negative number puts it on the right. Swapping the keys changes the side and
  // turns the figure upside down as well.
  const sides: [keys: string, off: number][] = [
    ["A0 A1", -12],
    ["A1 A2", -12],
    ["A2 A3", -12],
    ["A3 AB", -12],
    ["AB A4", -12],
    ["A4 A5", -12],
    ["A5 A6", -12],
    ["C0 C1", 5],
    ["C1 C2", 5],
    ["C2 CB", 5],
    ["S1 S2", 5],
    ["S2 C4", 5],
    ["C4 C5", 5],
    ["E0 E1", -12],
    ["E1 E2", -12],
    ["E2 E4", -12],
    ["E4 E5", -12],
    ["F1 F2", 5],
    ["D1 D2", 5],
    ["B0 A0", -11],
    ["B1 D1", 4],
    ["B2 D2", 4],
    ["B3 A3", 4],
    ["B5 A5", 4],
    ["B6 A6", 4],
    ["C0 E0", 4],
    ["C5 E5", 4],
  ];
  return sides.map(([keys, off]) => {
    const [from, to] = keys.split(" ").map(cornerAt) as Point[] as [Point, Point];
    const [a, b] = [spot(from), spot(to)];
    const angle = Math.atan2(b[1] - a[1], b[0] - a[0]);
    // The middle of the side, moved at right angles to it. On a side that runs due east, 5 lifts
    // the figure 5 points above the line and -12 sets it 12 below, the larger number leaving room
    // for the height of the letters.
    const at: Spot = [(a[0] + b[0]) / 2 - off * Math.sin(angle), (a[1] + b[1]) / 2 + off * Math.cos(angle)];
    // The length is taken between the true corners and rounded to whole feet, while the place and
    // the slope follow the traced line.
    const feet = Math.round(Math.hypot(to.e - from.e, to.n - from.n));
    return lettering(`${feet}'`, { at, size: 7.5, align: "middle", turn: (angle * 180) / Math.PI, colour: INK });
  });
}

function frame(): string[] {
  const { left, bottom, right, top } = FRAME;
  const white: Pen = { fill: "#ffffff" };
  // Four white strips cover the margins and whatever ran out into them; the two frame lines have
  // to come after, or the strips would paint over half of the heavy one.
  return [
    box(0, 0, WIDTH, bottom, white),
    box(0, top, WIDTH, HEIGHT - top, white),
    box(0, 0, left, HEIGHT, white),
    box(right, 0, WIDTH - right, HEIGHT, white),
    box(left, bottom, right - left, top - bottom, { stroke: INK, width: 2.4 }),
    box(left - 6, bottom - 6, right - left + 12, top - bottom + 12, { stroke: INK, width: 0.7 }),
  ];
}

function titleBlock(): string[] {
  // Clear of the frame, and without lines that stand on its foot: those look like the ticks of a scale.
  const [x, y, width, height] = [FRAME.right - 384, FRAME.bottom + 12, 372, 196];
  const middle = x + width / 2;
  // Heights are counted from the foot of the block, so the whole block can be moved by its corner
  // alone.
  const row = (words: string, up: number, size: number, font: "Helvetica" | "Helvetica-Bold" | "Times-Italic") =>
    lettering(words, { at: [middle, y + up], size, font, align: "middle", colour: INK });
  // The white box comes first, as it hides the sheet beneath it and would hide the words too if it
  // came later.
  return [
    box(x, y, width, height, { fill: "#ffffff", stroke: INK, width: 1.4 }),
    line(
      [
        [x + 10, y + 64],
        [x + width - 10, y + 64],
      ],
      { stroke: INK, width: 0.7 },
    ),
    row("PROPERTY MAP", 168, 14, "Helvetica"),
    row("TOWN OF MOUNT DESERT", 138, 21, "Helvetica-Bold"),
    row("HANCOCK COUNTY, MAINE", 119, 11, "Helvetica"),
    row("For assessment only. Not to be used for conveyances.", 92, 9.5, "Times-Italic"),
    row("Example: this neighborhood and its people are invented.", 76, 9.5, "Times-Italic"),
    ...["SCALE  1 INCH = 100 FEET", "TRACED FROM AIR PHOTOGRAPHS, 1976", "REVISED TO APRIL 1, 2024"].map((words, i) =>
      lettering(words, { at: [x + 14, y + 43 - 15 * i], size: 8.5, colour: INK }),
    ),
    lettering("MAP", { at: [x + 317, y + 46], size: 9, align: "middle", colour: INK }),
    lettering("3", { at: [x + 317, y + 9], size: 42, font: "Helvetica-Bold", align: "middle", colour: INK }),
  ];
}

function northArrow([x, y]: Spot): string[] {
  // Half of the arrowhead, from the tip to one side and back to the notch. It is drawn twice,
  // black to the west and white to the east.
  const head = (side: number): Spot[] => [
    [x, y + 58],
    [x + side, y + 32],
    [x, y + 36],
  ];
  return [
    circle([x, y], 24, { stroke: INK, width: 0.8 }),
    line(
      [
        [x, y - 34],
        [x, y + 40],
      ],
      { stroke: INK, width: 1.8 },
    ),
    line(head(-8), { fill: INK, stroke: INK, width: 0.8, close: true }),
    line(head(8), { stroke: INK, fill: "#ffffff", width: 0.8, close: true }),
    lettering("N", { at: [x, y + 64], size: 20, font: "Times-Bold", align: "middle", colour: INK }),
    lettering("GRID NORTH, MAINE EAST", { at: [x, y - 48], size: 7, align: "middle", colour: INK }),
  ];
}

/** Its ends are exactly where the first and last marks are: the outline lies inside. */
function scaleBar([x, y]: Spot): string[] {
  const marks = [0, 50, 100, 200, 300, BAR_FEET];
  const tall = 10;
  // Feet along the bar to points across the sheet: 100 feet is 72 points, so the mark for 100
  // stands at x 392.
  const at = (feet: number) => x + feet / FEET_PER_POINT;
  // The bar is painted black whole and the second and fourth stretches, 50 to 100 and 200 to 300,
  // are opened in white. They stop 1.6 points short of the top and foot, which leaves a black rim
  // there.
  const openings = [1, 3].map((i) =>
    box(at(marks[i]!), y + 1.6, at(marks[i + 1]!) - at(marks[i]!), tall - 3.2, { fill: "#ffffff" }),
  );
  return [
    box(x, y, at(BAR_FEET) - x, tall, { fill: INK }),
    ...openings,
    ...marks.map((feet) => lettering(String(feet), { at: [at(feet), y + 15], size: 9, align: "middle", colour: INK })),
    lettering("SCALE IN FEET", { at: [at(200), y - 13], size: 8.5, align: "middle", colour: INK }),
  ];
}

/** How the town's sheets lie beside each other. */
function sheetIndex([x, y]: Spot): string[] {
  const sheets = ["2", "3", "4", "6", "7", "8"];
  // The label below the squares is centred on 39, half of three sides of 26, so another size needs
  // another number there.
  const side = 26;
  return [
    ...sheets.flatMap((number, i) => {
      // Three to a row, with the second row above the first: sheet 7 has index 4 and stands right
      // over sheet 3, as the note "SEE MAP 7" at the top of the map says.
      const [left, bottom] = [x + (i % 3) * side, y + Math.floor(i / 3) * side];
      const isThis = number === "3";
      return [
        box(left, bottom, side, side, { stroke: INK, fill: isThis ? INK : "#ffffff", width: 0.7 }),
        lettering(number, {
          at: [left + side / 2, bottom + 9],
          size: 10,
          font: isThis ? "Helvetica-Bold" : "Helvetica",
          align: "middle",
          colour: isThis ? "#ffffff" : INK,
        }),
      ];
    }),
    lettering("SHEETS", { at: [x + 39 - widthOf("SHEETS", "Helvetica", 8.5) / 2, y - 13], size: 8.5, colour: INK }),
  ];
}

function legend([x, y]: Spot): string[] {
  // Each sign is drawn from its left end, at half its height, and is centred 20 points to the
  // right. The next sheet's line, the hook and the building share the map's own pen or function;
  // the property line repeats the pen in outline, so change both together.
  const rows: [words: string, sign: (at: Spot) => string][] = [
    [
      "PROPERTY LINE",
      ([a, b]) =>
        line(
          [
            [a, b],
            [a + 40, b],
          ],
          { stroke: INK, width: 0.9 },
        ),
    ],
    [
      "PROPERTY LINE, NEXT SHEET",
      ([a, b]) =>
        line(
          [
            [a, b],
            [a + 40, b],
          ],
          NEXT_SHEET,
        ),
    ],
    ["PARCELS TAXED AS ONE", ([a, b]) => hookAt([a + 20, b])],
    ["BUILDING", ([a, b]) => box(a + 12, b - 4, 16, 8, BUILDING)],
  ];
  // Rows go down by 17 points, and the words sit 3 points lower than the sign so that their middle
  // is about level with it.
  return rows.flatMap(([words, sign], i) => [
    sign([x, y - 17 * i]),
    lettering(words, { at: [x + 54, y - 3 - 17 * i], size: 8.5, colour: INK }),
  ]);
}
