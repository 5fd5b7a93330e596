/** Everything behind the three fronts, loaded at the first use of any. */
export { fillFinder } from "./find";
export { placesIndex } from "./find/places";
export { createInside } from "./list";
export { createPage } from "./page";
export { forget } from "./page/forget";
