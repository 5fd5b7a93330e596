import * as changes from "./changes";
import { createContext } from "./context";
import * as coords from "./coords";
import * as drawings from "./drawings";
import * as gestures from "./gestures";
import * as hover from "./hover";
import * as inspector from "./inspector";
import * as layerlist from "./layerlist";
import * as load from "./load";
import * as location from "./location";
import * as lots from "./lots";
import * as opening from "./opening";
import * as paint from "./paint";
import * as placing from "./placing";
import * as points from "./points";
import * as popovers from "./popovers";
import * as raster from "./raster";
import * as reference from "./reference";
import * as saving from "./saving";
import * as tiles from "./tiles";
import type { DeedMapDeps } from "./types";
import * as viewing from "./viewing";

const PARTS = () => [
  opening,
  saving,
  changes,
  coords,
  paint,
  viewing,
  load,
  tiles,
  raster,
  drawings,
  placing,
  lots,
  reference,
  hover,
  layerlist,
  inspector,
  popovers,
  location,
  points,
  gestures,
];

export function create(root: HTMLElement, deps: DeedMapDeps) {
  const map = createContext(root, deps);
  for (const part of PARTS()) part.install(map);
  map.renderAll();
  return map;
}
