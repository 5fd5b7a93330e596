export { type Attributes, type Child, h, svg } from "./element";
export { CorvaneKeys } from "./keymap";
export { CorvaneRealms } from "./realms";
