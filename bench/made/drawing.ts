import { chanceFrom } from "./random";

export interface DrawingSize {
  polylines: number;
  /** Of each polyline. */
  vertices?: number;
  texts?: number;
  seed?: number;
}

/** How far the drawing reaches, each way, in feet. */
export const DRAWING_FT = 20_000;

/** A surveyor's plan as DXF text: winding boundaries and contours on a few layers, and the words beside them. */
export function madeUpDrawing({ polylines, vertices = 20, texts = polylines, seed = 1 }: DrawingSize): string {
  const chance = chanceFrom(seed);
  const place = () => chance.number(DRAWING_FT);
  const records: string[] = [];
  for (let i = 0; i < polylines; i++) {
    let [x, y, turn] = [place(), place(), chance.number(6.28)];
    const corners: string[] = [];
    for (let corner = 0; corner < vertices; corner++) {
      corners.push(`10\n${x.toFixed(4)}\n20\n${y.toFixed(4)}`);
      turn += chance.number(1) - 0.5;
      x += 30 * Math.cos(turn);
      y += 30 * Math.sin(turn);
    }
    const [layer, color] = [chance.one(LAYERS), 1 + chance.whole(8)];
    records.push(`0\nLWPOLYLINE\n5\n${i.toString(16)}\n8\n${layer}\n62\n${color}\n90\n${vertices}\n70\n0`, ...corners);
  }
  for (let i = 0; i < texts; i++) {
    const [x, y, words] = [place().toFixed(4), place().toFixed(4), chance.one(WORDS)];
    records.push(`0\nTEXT\n8\nTEXT\n10\n${x}\n20\n${y}\n30\n0.0\n40\n8.0\n1\n${words}\n50\n${chance.whole(360)}`);
  }
  return `0\nSECTION\n2\nENTITIES\n${records.join("\n")}\n0\nENDSEC\n0\nEOF\n`;
}

const LAYERS = ["BOUNDARY", "CONTOURS", "ROADS", "WALLS", "0"];
const WORDS = ["N/F HOWE", "IRON PIN FOUND", "S 42°10' E  120.50'", "MILL ROAD", "STONE WALL"];
