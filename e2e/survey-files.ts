import { crc32, deflateSync } from "node:zlib";
import { onePage } from "../src/frame/pdf.fixture";
import { loadCorvaneCRS } from "../src/geometry";
import { drawing, lot } from "../src/geometry/descdraw/drawing-notation";

const CorvaneCRS = await loadCorvaneCRS();

/** One file of every kind that is put on a map by hand, as a file picker takes them. */
export const surveyFiles = () =>
  Object.entries({
    "deed.descdraw": JSON.stringify(drawing(["A>B N 90 E, 200", "B>C N 10 W, 150", "C>D S 85 W, 170", "D>A"], lot(4))),
    "sheet.pdf": onePage("Tax Map 12"),
    "scan.tif": stripes(20, 150),
    "photo.png": png(200, 150, [96, 125, 139]),
    "site.dxf": dxf(
      "LINE 62 1 10 0 20 0 11 300 21 0",
      "CIRCLE 62 5 10 150 20 100 40 60",
      "TEXT 10 20 20 20 40 25 1 Barn",
    ),
  }).map(([name, data]) => fileOf(name, data));

export const fileOf = (name: string, data: string | Uint8Array) => ({
  name,
  mimeType: "",
  buffer: Buffer.from(data as string),
});

const dxf = (...entities: string[]) =>
  ["0 SECTION 2 ENTITIES", ...entities.map((entity) => `0 ${entity}`), "0 ENDSEC 0 EOF"]
    .join(" ")
    .replaceAll(" ", "\n");

/** A Group 4 scan of black stripes, 3 pixels wide and 8 apart: its first row in runs, the others "as above". */
function stripes(count: number, height: number): Buffer {
  const bits = `${"0011001110".repeat(count)}1${"1".repeat((2 * count + 1) * (height - 1))}`;
  const data = bits.match(/.{1,8}/g)!.map((byte) => Number.parseInt(byte.padEnd(8, "0"), 2));
  const at = 200;
  const tags = { 256: 11 * count, 257: height, 258: 1, 259: 4, 262: 0, 273: at, 277: 1, 278: height, 279: data.length };
  const words = Object.entries(tags).flatMap(([tag, value]) => [Number(tag), 4, 1, 0, value, 0]);
  const head = Buffer.from(new Uint16Array([0x4949, 42, 8, 0, words.length / 6, ...words]).buffer);
  return Buffer.concat([head, Buffer.alloc(at - head.length), Buffer.from(data)]);
}

type Colour = readonly [red: number, green: number, blue: number];

export function png(width: number, height: number, colour: Colour): Buffer {
  const size = Buffer.alloc(13);
  size.writeUInt32BE(width);
  size.writeUInt32BE(height, 4);
  size.set([8, 2], 8); // 8 bits each of red, green and blue
  const row = [0, ...Array(width).fill(colour).flat()];
  const signature = Buffer.from("\x89PNG\r\n\x1a\n", "latin1");
  const pixels = deflateSync(Buffer.from(Array(height).fill(row).flat()));
  return Buffer.concat([signature, chunk("IHDR", size), chunk("IDAT", pixels), chunk("IEND", Buffer.alloc(0))]);
}

function chunk(name: string, data: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(name), data]);
  const [length, sum] = [Buffer.alloc(4), Buffer.alloc(4)];
  length.writeUInt32BE(data.length);
  sum.writeUInt32BE(crc32(body));
  return Buffer.concat([length, body, sum]);
}

/** A job as the town's records begin it: its tiles, turned by 20 degrees, its parcels, and a lot drawn by hand. */
export const townMap = (tiles: string) => ({
  deedmap: "0.1",
  title: "Howe Farm",
  units: { linear: "us_ft", decimals: 2, bearing: "second" },
  geo: CorvaneCRS.makeGeo({ crs: "EPSG:26983", units: "ftUS", E: 984_250, N: 300_000, north: "angle", angle: 20 }),
  layers: [
    { ...layer("Air photo", "tiles"), url: `${tiles}{z}/{x}/{y}`, attribution: "Town of Howe" },
    { ...layer("Town parcels", "lots"), source: "gis", placed_by: "crs", ...parcels(["g1", "g2", "g3"], -600, 150) },
    {
      ...layer("Lots", "lots"),
      placed_by: "hand",
      ...parcels(["m"], -600, -100),
      lots: [{ line: "L1", corners: cornersOf("m") }],
    },
  ],
});

const layer = (name: string, type: string) => {
  const id = name.toLowerCase().replace(" ", "-");
  return { id, name, type, visible: true, opacity: 1, locked: true };
};

const cornersOf = (parcel: string) => [1, 2, 3, 4].map((corner) => `${parcel}_${corner}`);

/** Side by side from a south-west corner, each 250 by 200 feet. */
function parcels(names: string[], west: number, south: number) {
  const monuments = names.flatMap((name, place) => {
    const [w, e, n] = [west + 270 * place, west + 270 * place + 250, south + 200];
    const ends = [
      [w, south],
      [e, south],
      [e, n],
      [w, n],
    ];
    return cornersOf(name).map((id, corner) => ({ id, at: ends[corner], certainty: "certain" }));
  });
  const lines = names.flatMap((name) =>
    cornersOf(name).map((from, side, all) => ({ id: `l${from}`, from, to: all[(side + 1) % 4], certainty: "certain" })),
  );
  return { monuments, lines, lots: [] as unknown[] };
}
