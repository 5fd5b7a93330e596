import type { Annotating, ProjectHistory } from "./types";

export { ChainEdit } from "./chain-edit";
/** To come. Until then every edition is without them. */
export const AnnotateEdit: Annotating | undefined = undefined;
export const CorvaneHistory: ProjectHistory | undefined = undefined;
