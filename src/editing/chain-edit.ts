import { createEditor } from "./apply";
import { formsLater } from "./forms-later";
import { lotId, relPath } from "./new-names";
import type { ChainEditDeps, ChainEditing, ChainEditor } from "./types";

/** The page's one editor: what changes the chain, with the forms that ask for it. */
function attach(deps: ChainEditDeps): ChainEditor {
  const editor = createEditor(deps);
  return Object.assign(editor, formsLater(editor, deps));
}

export const ChainEdit: ChainEditing = { attach, lotId, relPath };
