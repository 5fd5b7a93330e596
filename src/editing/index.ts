import type { Annotating, ChainEditing, ProjectHistory } from "./types";

/** Changes to the chain of title by hand: to come. Until then every edition is without them. */
export const ChainEdit: ChainEditing | undefined = undefined;
export const AnnotateEdit: Annotating | undefined = undefined;
export const CorvaneHistory: ProjectHistory | undefined = undefined;
