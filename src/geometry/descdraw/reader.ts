import { parseBearing } from "../deeds/call/bearing";
import { nextChord } from "../deeds/call/chord";
import { namesSide } from "../deeds/call/direction";
import { formatFeet, parseDistance } from "../deeds/call/distance";
import { readCall } from "../deeds/call/stated";
import { followsWater } from "../deeds/call/waters";
import { callsApart } from "../deeds/lot/calls-apart";
import * as exceptions from "../deeds/lot/exceptions";
import { linesByFront } from "../deeds/lot/fronts";
import { describesLine } from "../deeds/lot/middle-lines";
import * as otherLand from "../deeds/lot/other-land";
import * as parts from "../deeds/lot/parts";
import * as saidOfCalls from "../deeds/lot/said-of-calls";
import { formatAngle, formatBearing, formatVariation } from "../deeds/measures/bearing-label";
import { canonicalUnit, UNITS } from "../deeds/measures/length-units";
import { linesOf } from "../deeds/page/lines";
import * as openings from "../deeds/page/openings";
import { withoutPage } from "../deeds/page/page";
import { sentenceStarts } from "../deeds/page/sentences";
import * as thence from "../deeds/page/thence";
import * as wrapped from "../deeds/page/wrapped";
import { parseAngle } from "../deeds/words/angle";
import { acresIn } from "../deeds/words/items";
import { parseVariation } from "../deeds/words/variation";
import { VERSION } from "./read";
import { report } from "./report";
import { solve } from "./solve";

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
  callsApart,
  describesLine,
  linesByFront,
  linesOf,
  ...exceptions,
  ...openings,
  ...otherLand,
  ...parts,
  ...saidOfCalls,
  ...thence,
  ...wrapped,
  nextChord,
  followsWater,
  withoutPage,
  namesSide,
  parseVariation,
  formatBearing,
  formatAngle,
  formatVariation,
  solve,
  report,
};
