import { Chain, deedCalled } from "../../chain";
import type { EventNode, TitleSheet } from "../../chain/types";
import type { ChainEditor } from "../../editing/types";
import type { ItemList, MenuItem } from "../../frame/types";
import type { ContextInfo, SheetContext } from "../../views/types";
import type { Later, Workspace } from "../types";
import { dateOf, shortText } from "./selection";
import { STATUS_ITEMS } from "./statuses";
import { type UndoStep, undoStep } from "./undo-step";

/** The Edit menu and the right-click menus of the chain's windows. Null where an edition changes nothing. */
export interface EditMenu {
  /** The step that Undo or Redo would take now. */
  undoStep(which: "undo" | "redo"): UndoStep | null;
  /** Made of the selection, Edit mode and the two histories as they are at that moment. */
  editItems(): ItemList;
  editContext(at: ContextInfo | SheetContext): void;
}

const LINE: MenuItem = { separator: true };
const commands = (...ids: string[]): MenuItem[] => ids.map((command) => ({ command }));
const ADD = ["edit.addInstrument", "edit.split", "edit.merge", "edit.newLot"];

type Needs = Pick<Workspace, "storage" | "map" | "titleFlow" | "menus" | "chain" | "selection" | "chainItems" | "mode">;

export function createEditMenu(ws: Needs, later: Later<"editors" | "exceptions">): EditMenu {
  const { storage, map, titleFlow, menus, chain, selection, chainItems, mode } = ws;
  const { canEdit, menuLook, selEv } = selection;
  const { statusItems, docItems } = chainItems;
  const editor = () => later().editors!.chain;
  const nextStep = (which: "undo" | "redo") => undoStep(which, later().editors?.chain, map.lotEditor);

  /** An entry that changes the open chain. */
  const change = (label: string, run: (editor: ChainEditor) => unknown, hint?: string): MenuItem => ({
    label,
    hint,
    enabled: canEdit,
    run: () => run(editor()),
  });

  function lotActions(id: string, key?: number, renameLabel = "Rename…"): ItemList {
    const date = dateOf(key);
    return [
      change("Add instrument on this lot…", (chain) => chain.addInstrument({ line: id, date })),
      change("Split a lot off it…", (chain) => chain.split({ from: id, date })),
      change("Merge another lot into it…", (chain) => chain.merge({ into: id })),
      change(renameLabel, (chain) => chain.renameLot(id)),
      change("End it…", (chain) => chain.endLot(id), ENDS),
      chainItems.wholeLot(id) && change("Mark Current…", (chain) => chain.markCurrent(id), CURRENT),
      !!chainItems.emptyLot(id) && change("Remove empty lot…", (chain) => chain.removeLot(id), EMPTY),
    ];
  }

  function editItems(): ItemList {
    const event = selEv();
    const chosen = event ? deedCalled(event.src) : "Selected instrument (click a dot or a deed)";
    const marks = event ? statusItems(event.id) : STATUS_ITEMS.map(([status]) => ({ command: `edit.mark.${status}` }));
    return [
      ...(mode.edit ? [] : [{ heading: "View mode: turn on View › Edit mode" }, LINE]),
      stepItem("undo"),
      stepItem("redo"),
      LINE,
      ...commands(...ADD),
      LINE,
      { heading: chosen },
      ...commands("edit.instrument"),
      { label: "Mark as", items: marks },
      ...commands("edit.attach"),
      ...docItems(event),
      ...commands("edit.delete"),
      LINE,
      { heading: "The project" },
      ...commands("edit.exceptions", "edit.target"),
      LINE,
      { heading: "The open document" },
      ...commands("edit.openDocument", "edit.markWords"),
      LINE,
      { heading: "DeedMap" },
      ...commands("map.editLots", "map.sizeRotation", "map.location"),
      LINE,
      { label: "Lots", items: lotItems },
    ];
  }

  function lotItems(): ItemList {
    const lots = chain.graph?.doc.lines ?? [];
    const titles = Chain.lotTitles(lots);
    if (!lots.length) return commands("edit.newLot");
    return lots.map(({ id }, at) => ({ label: titles[at]!, items: () => lotActions(id) }));
  }

  function stepItem(which: "undo" | "redo"): MenuItem {
    const word = which === "undo" ? "Undo" : "Redo";
    const step = nextStep(which);
    return { command: `edit.${which}`, label: step ? `${word} ${shortText(step.label)}` : word };
  }

  function editContext(at: ContextInfo | SheetContext): void {
    if (!mode.edit) return;
    const { event: id, line, key, sheet: sheetId, x, y }: Partial<ContextInfo & { sheet: string }> = at;
    const event = chain.graph?.events.get(id ?? "");
    const lot = chain.graph?.lines.get(line ?? "");
    const sheet = event ? undefined : titleFlow.sheets.find((one) => one.id === sheetId);
    const joined = sheet && sheet.members.length > 1 ? sheet : null;
    menus.popup(
      [
        ...(event ? [...instrumentItems(event), LINE] : []),
        ...(lot ? [{ heading: Chain.lotTitle(joined?.label ?? lot.name) }] : []),
        ...(lot && joined ? [renameTogether(joined)] : []),
        ...(lot ? lotActions(lot.id, event ? undefined : key, joined ? `Rename ${lot.name} alone…` : undefined) : []),
        ...(event || lot ? [] : commands(...ADD)),
        ...(nextStep("undo") ? [LINE, stepItem("undo")] : []),
      ],
      { x, y },
    );
  }

  function instrumentItems(event: EventNode): ItemList {
    const { id, src } = event;
    return [
      { heading: `${deedCalled(src)} · ${src.grantor || "?"} to ${src.grantee || "?"}` },
      change("Edit instrument…", (chain) => chain.editInstrument(id)),
      { label: "Mark as", items: statusItems(id) },
      change("Attach document…", (chain) => chain.attachDocument(id, null, menuLook())),
      ...docItems(event),
      change("Delete instrument…", (chain) => chain.remove(id, menuLook())),
      { label: "Exceptions…", enabled: () => !!storage.server, run: () => later().exceptions.open(id) },
    ];
  }

  const renameTogether = ({ members }: TitleSheet): MenuItem => {
    const names = members.map((id) => chain.graph?.lines.get(id)?.name || id);
    const hint = `Name these lots as they stand together: ${names.join(", ")}`;
    return change("Rename…", (chain) => chain.renameJoined(members), hint);
  };

  return { undoStep: nextStep, editItems, editContext };
}

const ENDS = "The lot stopped existing without merging (taken for a road...)";
const CURRENT = "A source of today (the assessor's card, a registry's current owner) names its newest deed";
const EMPTY = "It has no instruments: take it away (Undo brings it back)";
