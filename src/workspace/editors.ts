import type { Annotator, ChainEditor } from "../editing/types";

/** Changes to the chain of title by hand. Null where an edition has none of it. */
export interface Editors {
  readonly chain: ChainEditor;
  /** Ties a document's words to what they name. */
  readonly annotations: Annotator | null;
}
