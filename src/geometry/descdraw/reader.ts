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
import { isTree } from "./words/beside-corner";
import { callsApart } from "./words/calls-apart";
import { nextChord } from "./words/chord";
import { exceptedIn, exceptsNext } from "./words/exceptions";
import { acresIn } from "./words/items";
import { linesOf } from "./words/lines";
import { describesLine } from "./words/middle-lines";
import { commences, givesBearing, isHeading, openingOf } from "./words/openings";
import { easesNext, landBefore, landBehind } from "./words/other-land";
import { withoutPage } from "./words/page";
import { conveysPart, meansPart, sideMeant } from "./words/parts";
import { mayChangeCalls, saysOtherwise, tellsBasis } from "./words/said-of-calls";
import { sentenceStarts } from "./words/sentences";
import { readCall } from "./words/stated";
import { beginsCall, withoutThence } from "./words/thence";
import { isRunning, unwrapped } from "./words/wrapped";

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
  isTree,
  commences,
  conveysPart,
  describesLine,
  easesNext,
  exceptedIn,
  exceptsNext,
  givesBearing,
  isHeading,
  isRunning,
  landBefore,
  landBehind,
  linesOf,
  mayChangeCalls,
  meansPart,
  nextChord,
  openingOf,
  saysOtherwise,
  sideMeant,
  tellsBasis,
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
