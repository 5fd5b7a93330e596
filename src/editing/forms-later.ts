import { atRest, messageOf } from "../base";
import type { Applied, ChainEditDeps, ChainForms, EditorCore } from "./types";

/** The forms as the page calls them. Their code comes when the page rests, or with the first one that is asked for. */
export function formsLater(editor: EditorCore, deps: ChainEditDeps): ChainForms {
  let forms: ChainForms | null = null;

  async function fetched(): Promise<ChainForms> {
    const { createForms } = await import("./forms");
    forms ??= createForms(editor, deps);
    return forms;
  }

  async function ask<Answer>(open: (forms: ChainForms) => Answer): Promise<Awaited<Answer> | null> {
    try {
      return await open(forms ?? (await fetched()));
    } catch (error) {
      deps.toast(`Couldn't open that: ${messageOf(error)}`, true);
      return null;
    }
  }

  void atRest()
    .then(fetched)
    .catch(() => {}); // said when a form is asked for
  return {
    newLot: (start) => void ask((all) => all.newLot(start)),
    split: (start) => void ask((all) => all.split(start)),
    merge: (start) => void ask((all) => all.merge(start)),
    renameLot: (id) => void ask((all) => all.renameLot(id)),
    renameJoined: (members) => void ask((all) => all.renameJoined(members)),
    endLot: (id) => void ask((all) => all.endLot(id)),
    markCurrent: (id) => void ask((all) => all.markCurrent(id)),
    removeLot: (id) => ask((all): Promise<Applied | null> => all.removeLot(id)),
    addInstrument: (start) => void ask((all) => all.addInstrument(start)),
    editInstrument: (id) => void ask((all) => all.editInstrument(id)),
    setStatus: (id, status, look) => void ask((all) => all.setStatus(id, status, look)),
    remove: (id, look) => void ask((all) => all.remove(id, look)),
    attachDocument: (id, files, look) => void ask((all) => all.attachDocument(id, files, look)),
    detachDocument: (id, key, look) => void ask((all) => all.detachDocument(id, key, look)),
  };
}
