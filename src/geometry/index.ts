export { CorvaneUnits } from "./units";
export { UnitsCard } from "./units-card";
