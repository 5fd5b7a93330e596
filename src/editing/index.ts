export { AnnotateEdit } from "./annotate";
export { ChainEdit } from "./chain-edit";
export { CorvaneHistory } from "./history";
