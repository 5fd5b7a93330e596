export { DeedMap } from "./deedmap";
export { DXF } from "./dxf";
