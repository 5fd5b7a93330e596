// All that CAD drawings need, fetched with the first one.
export { parseInTurns } from "../../dxf";
export { cadPainter } from "../drawings/cad";
