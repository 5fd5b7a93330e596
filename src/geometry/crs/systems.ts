import { get, legalFoot, list, short, UNIT, UNIT_NAME, UNIT_SHORT, unitFor } from "./catalogue";
import {
  combinedScale,
  convergence,
  elevationFactor,
  fromGrid,
  gridsReady,
  loadGrids,
  needsGrids,
  pointScale,
  toGrid,
} from "./convert";
import { fitPoints } from "./fit";
import { makeGeo } from "./make-geo";
import { place } from "./place";
import { suggest, utmZone } from "./suggest";
import { accuracy, dms, format } from "./text";

export { CorvaneCRSData as data } from "./tables";

export const systems = {
  list,
  get,
  short,
  legalFoot,
  unitFor,
  UNIT,
  UNIT_NAME,
  UNIT_SHORT,
  toGrid,
  fromGrid,
  convergence,
  pointScale,
  elevationFactor,
  combinedScale,
  suggest,
  utmZone,
  loadGrids,
  gridsReady,
  needsGrids,
  makeGeo,
  fit: fitPoints,
  place,
  accuracy,
  format,
  dms,
};

export type CoordinateSystems = typeof systems;
