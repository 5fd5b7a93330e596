export { MerroBrowser } from "./browser";
export { MerroCosts } from "./monitors/costs";
export { MerroSpend } from "./monitors/spend";
export { MerroWork } from "./monitors/work";
export { MerroWorkers } from "./monitors/workers";
export { CorvaneFinder, CorvaneRegistries, CorvaneSources } from "./sources";
export type * from "./types";
