export { DeedMap } from "./deedmap";
export { DXF } from "./dxf";
export { MapFit } from "./lots/mapfit";
