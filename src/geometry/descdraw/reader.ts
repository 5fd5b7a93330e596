import { parseAngle } from "./angle";
import { parseBearing } from "./bearing";
import { formatAngle, formatBearing, formatVariation } from "./bearing-label";
import { namesSide } from "./direction";
import { formatFeet, parseDistance } from "./distance";
import { canonicalUnit, UNITS } from "./length-units";
import { VERSION } from "./read";
import { report } from "./report";
import { solve } from "./solve";
import { parseVariation } from "./variation";
import { callsApart } from "./words/calls-apart";
import { nextChord } from "./words/chord";
import { acresIn } from "./words/items";
import {
  beginsCall,
  commences,
  describesLine,
  exceptedIn,
  exceptsNext,
  givesBearing,
  isHeading,
  linesOf,
  openingOf,
  withoutThence,
} from "./words/lines";
import { isRunning, unwrapped, withoutPage } from "./words/page";
import { sentenceStarts } from "./words/sentences";
import { readCall } from "./words/stated";

/** All of `DescDraw`. */
export const reader = {
  VERSION,
  UNITS,
  parseDistance,
  canonicalUnit,
  formatFeet,
  parseBearing,
  parseAngle,
  readCall,
  sentenceStarts,
  acresIn,
  beginsCall,
  callsApart,
  commences,
  describesLine,
  exceptedIn,
  exceptsNext,
  givesBearing,
  isHeading,
  isRunning,
  linesOf,
  nextChord,
  openingOf,
  unwrapped,
  withoutPage,
  withoutThence,
  namesSide,
  parseVariation,
  formatBearing,
  formatAngle,
  formatVariation,
  solve,
  report,
};
