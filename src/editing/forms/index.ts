import type { ChainEditDeps, ChainForms, EditorCore } from "../types";

/** The forms and questions about lots and instruments: to come. */
export const createForms: ((editor: EditorCore, deps: ChainEditDeps) => ChainForms) | undefined = undefined;
