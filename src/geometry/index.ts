export { BASEMAP_HOSTS } from "./basemap-hosts";
export { CorvaneCRS, CorvaneCRSData, hasCorvaneCRS, loadCorvaneCRS, loadCorvaneCRSPrj } from "./crs";
export { DescDraw } from "./descdraw";
export { lengthsIn, numbersIn, ownLength } from "./descdraw/lengths";
export { GeoExport } from "./export";
export { Geomag } from "./geomag";
export { GeomagData } from "./geomag-models";
export { CorvaneUnits } from "./units";
export { UnitsCard } from "./units-card";
