/** Reading CAD drawings. */
import DxfParser from "dxf-parser";
import { DXF } from "../src/deedmap/dxf";
import { madeUpDrawing } from "./made/drawing";
import { race, tell } from "./shared/figures";

const whole = madeUpDrawing({ polylines: 17_000 });
const half = madeUpDrawing({ polylines: 8500 });
const megabytes = (whole.length / 1e6).toFixed(0);

const reading = await race(
  () => DXF.parse(whole),
  () => new DxfParser().parseSync(whole),
);
tell(`DXF.parse of ${megabytes} MB`, reading, "dxf-parser", 1);

const growing = await race(
  () => DXF.parse(whole),
  () => DXF.parse(half),
);
tell(`DXF.parse of ${megabytes} MB`, growing, "of half as much", 2.5);
