export { DeedMap } from "./deedmap";
