// All that CAD drawings need, fetched with the first one.
export { DXF } from "../../dxf";
export { cadPainter } from "../drawings/cad";
