export type { CoordinateSystems } from "./crs/systems";
export type * from "./crs/types";
export type * from "./deeds/measures/types";
export type * from "./descdraw/drawing-types";
export type * from "./export/types";
export type { Declination } from "./geomag";
export type { UnitsView } from "./units";
export type { UnitsCardHandle, UnitsCardOptions, UnitsMap } from "./units-card";
export type { ProjectUnits, UnitCode, UnitsDefault } from "./units-choices";
