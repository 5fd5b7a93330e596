export { CorvaneFinder } from "./finder";
export { CorvaneRegistries } from "./registries";
export { CorvaneSources } from "./window";
