export { noteKey } from "../../chain";
export { noteHash } from "./notes";
export { finishedChain } from "./prune";
export { mentions, referenced } from "./referenced";
export { noteRisk } from "./risk";
export { exportScrubber } from "./scrub";
export { exportChain, exportMap } from "./whitelist";
