import type { Later, Workspace } from "../types";

export interface EditMode {
  /** Edit or View, for the whole workspace. In View everything shows and nothing is changed by hand. */
  readonly edit: boolean;
  /** `quiet` neither remembers the choice nor says it. */
  set(on: boolean, quiet?: boolean): void;
  /** This copy can't change what is open, whatever the user chooses. */
  readonly locked: boolean;
}

const VIEW_MODE = "You're in View mode: turn on View › Edit mode to change anything.";

/** Why nothing can be changed by hand now, in words; else null. */
export const whyClosed = (storage: { readOnly: string | null }, { edit }: Pick<EditMode, "edit">): string | null =>
  storage.readOnly || (edit ? null : VIEW_MODE);

const SHOWN_MS = 2200;

type OfGround = "edition" | "storage" | "settings" | "commands" | "toast";
type Needs = Pick<Workspace, OfGround | "map" | "titleFlow" | "unitsCard" | "docViewer">;

export function createMode(ws: Needs, later: Later<"editors">): EditMode {
  const { edition, storage, settings, commands, toast, map, titleFlow, unitsCard, docViewer } = ws;
  const isLocked = () => !edition.EDITS || !!storage.readOnly;
  let edit = settings.get<unknown>("editMode", true) !== false;

  function set(on: boolean, quiet = false): void {
    const locked = isLocked();
    if (!locked && !quiet) settings.set("editMode", on);
    edit = on && !locked;
    apply();
    if (!edit) later().editors?.annotations?.close();
    if (quiet) return;
    const words = edit
      ? "Edit mode: the editing tools are on."
      : "View mode: nothing can be changed until you switch back to Edit.";
    toast(words, false, SHOWN_MS);
  }

  function apply(): void {
    document.body.classList.toggle("mode-view", !edit);
    map.setEditable(edit);
    titleFlow.setEditable(edit);
    unitsCard?.check();
    if (!edit) docViewer.setMarking(false);
  }

  commands.register({
    id: "mode.edit",
    label: "Edit mode",
    checkbox: true,
    checked: () => edit,
    enabled: () => !isLocked(),
    run: (on?: boolean) => set(typeof on === "boolean" ? on : !edit),
    hint: "Ticked: every editing tool. Off is View mode: look around without changing anything.",
  });
  edit &&= !isLocked();
  apply();

  return {
    get edit() {
      return edit;
    },
    set,
    get locked() {
      return isLocked();
    },
  };
}
