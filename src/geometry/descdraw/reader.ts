/** All of `DescDraw`. */
export { namesSide, parseBearing } from "../deeds/call/bearing";
export { formatFeet, parseDistance } from "../deeds/call/distance";
export { formatAngle, formatBearing, formatVariation } from "../deeds/measures/bearing-label";
export { canonicalUnit, UNITS } from "../deeds/measures/length-units";
export { parseAngle, parseVariation } from "../deeds/words/angle";
export { VERSION } from "./read";
export { report } from "./report";
export { solve } from "./solve";
