export { DescDraw } from "./descdraw";
export { GeoExport } from "./export";
export { CorvaneUnits } from "./units";
export { UnitsCard } from "./units-card";
