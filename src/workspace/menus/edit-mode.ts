import { LocalApi } from "../../store";
import type { Workspace } from "../context";

export interface EditMode {
  /** In View everything shows and nothing is changed by hand. `quiet` neither remembers the choice nor says it. */
  setEditMode(on: boolean, quiet?: boolean): void;
  /** This copy can't change what is open, whatever the user chooses. */
  editLocked(): boolean;
}

const SHOWN_MS = 2200;

export function install(ws: Workspace): void {
  const editLocked = () => ws.edition.VIEWER || !!LocalApi.readOnly;

  function setEditMode(on: boolean, quiet = false): void {
    const locked = editLocked();
    if (!locked && !quiet) ws.store.set("editMode", on);
    ws.editOn = on && !locked;
    document.body.classList.toggle("mode-view", !ws.editOn);
    ws.deedmap.setEditable(ws.editOn);
    ws.unitsCard?.check();
    if (!ws.editOn) ws.docViewer.setMarking(false);
    if (quiet) return;
    const words = ws.editOn
      ? "Edit mode: the editing tools are on."
      : "View mode: nothing can be changed until you switch back to Edit.";
    ws.toast(words, false, SHOWN_MS);
  }

  ws.commands.register({
    id: "mode.edit",
    label: "Edit mode",
    checkbox: true,
    checked: () => ws.editOn,
    enabled: () => !editLocked(),
    run: (on?: boolean) => setEditMode(typeof on === "boolean" ? on : !ws.editOn),
    hint: "Ticked: every editing tool. Off is View mode: look around without changing anything.",
  });
  Object.assign(ws, { setEditMode, editLocked } satisfies EditMode);
  setEditMode(ws.editOn, true);
  addEventListener("corvane:apilevel", (event) => {
    if ((event as CustomEvent<{ kind: string }>).detail.kind === "old") setEditMode(false, true);
  });
}
