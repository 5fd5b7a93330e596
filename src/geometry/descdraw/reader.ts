import { parseBearing } from "../deeds/call/bearing";
import { namesSide } from "../deeds/call/direction";
import { formatFeet, parseDistance } from "../deeds/call/distance";
import { formatAngle, formatBearing, formatVariation } from "../deeds/measures/bearing-label";
import { canonicalUnit, UNITS } from "../deeds/measures/length-units";
import { parseAngle } from "../deeds/words/angle";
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
  namesSide,
  parseVariation,
  formatBearing,
  formatAngle,
  formatVariation,
  solve,
  report,
};
