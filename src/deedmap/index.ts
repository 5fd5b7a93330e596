export { Calibrate, CalibratePanel } from "./calibrate";
export { DeedMap } from "./deedmap";
export { DeedMapLotEditor } from "./lot-editor";
export { MapFit } from "./lots/mapfit";
