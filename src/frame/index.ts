export { type Attributes, type Child, h, svg } from "./element";
