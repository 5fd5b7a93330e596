import { STATUS_WORDS } from "../../chain";
import type { ChainForms } from "../../editing/types";
import type { Command } from "../../frame/types";
import { openFetched } from "../fetched";
import type { Workspace } from "../types";
import { STATUS_ITEMS } from "./statuses";

type StartOf<Form extends keyof ChainForms> = Parameters<ChainForms[Form]>[0];

const MARKING_MS = 4000;
const HOW_TO_MARK = "Drag a box over words in the deed (or click a word), then say what they name.";

/**
 * Every change by hand to the chain of title and the lots on the map. Menus and keys run them with no argument; other
 * callers may name the instrument, the lot or the state that they want.
 */
export function offerEditCommands(ws: Workspace): void {
  const { editors, editMenu } = ws;
  if (!editors || !editMenu) return;
  const all = [...steps(ws), ...lots(ws), ...instruments(ws), ...project(ws), ...marking(ws)];
  for (const command of all) ws.commands.register(command);
}

const STEPS = [
  ["undo", "Undo", "Mod+Z", "Take back the last change to the chain of title or the lots on the map"],
  ["redo", "Redo", "Mod+Shift+Z", "Put back what Undo took back"],
] as const;

const steps = ({ mode, editMenu }: Workspace): Command[] =>
  STEPS.map(([which, label, shortcut, hint]) => ({
    id: `edit.${which}`,
    label,
    shortcut,
    noTyping: true,
    enabled: () => mode.edit && !!editMenu!.undoStep(which),
    run: () => editMenu!.undoStep(which)?.run(),
    hint,
  }));

const lots = ({ editors, selection }: Workspace): Command[] => {
  const { chain } = editors!;
  const { canEdit, selEv } = selection;
  return [
    {
      id: "edit.newLot",
      label: "New lot…",
      enabled: canEdit,
      run: () => chain.newLot(),
      hint: "Add a lot (a line in the Chain of Title): today's parcel, or the oldest one you have traced it to",
    },
    {
      id: "edit.split",
      label: "Split a lot…",
      enabled: canEdit,
      run: (start?: StartOf<"split">) => chain.split(start ?? { from: selEv()?.line, selected: selEv()?.id }),
      hint: "Record the deed that carved a new lot out of another",
    },
    {
      id: "edit.merge",
      label: "Merge lots…",
      enabled: canEdit,
      run: (start?: StartOf<"merge">) => chain.merge(start),
      hint: "Two lots joined into one",
    },
    {
      id: "edit.removeLot",
      label: "Remove empty lot…",
      enabled: canEdit,
      run: (id?: string) => (typeof id === "string" ? chain.removeLot(id) : undefined),
      hint: "Take away a lot made by mistake: one with no instruments that nothing else refers to (Undo brings it back)",
    },
  ];
};

const instruments = ({ edition, editors, selection }: Workspace): Command[] => {
  const { chain } = editors!;
  const { canEdit, hasSel, selEv, evId, menuLook } = selection;
  const verifies = edition.MERRO ? " (only you verify; Merro never does)" : "";
  return [
    {
      id: "edit.addInstrument",
      label: "Add instrument…",
      enabled: canEdit,
      run: (start?: StartOf<"addInstrument">) => chain.addInstrument(start ?? { line: selEv()?.line }),
      hint: "Record a deed, probate decree, plan or other instrument on a lot",
    },
    {
      id: "edit.instrument",
      label: "Edit instrument…",
      enabled: hasSel,
      run: (named?: unknown) => chain.editInstrument(evId(named)!),
      hint: "Change the selected instrument's dates, parties, book and page or words",
    },
    ...STATUS_ITEMS.map(([status, shortcut]): Command => {
      const label = STATUS_WORDS[status];
      const marks = `Mark the selected instrument ${label.toLowerCase()}`;
      return {
        id: `edit.mark.${status}`,
        label,
        shortcut,
        noTyping: true,
        keyWhat: marks,
        radio: true,
        enabled: hasSel,
        checked: () => !!selEv() && (selEv()!.src.status || "unreviewed") === status,
        run: (named?: unknown) => chain.setStatus(evId(named)!, status, menuLook()),
        hint: status === "verified" ? `You have checked this instrument against its record${verifies}` : marks,
      };
    }),
    {
      id: "edit.attach",
      label: "Attach document…",
      enabled: hasSel,
      run: (named?: unknown) => chain.attachDocument(evId(named)!, null, menuLook()),
      hint: "Add the selected instrument's PDF or scan (or drop the file on the Document Viewer)",
    },
    {
      id: "edit.delete",
      label: "Delete instrument…",
      enabled: hasSel,
      run: (named?: unknown) => chain.remove(evId(named)!, menuLook()),
      hint: "Remove the selected instrument from the chain (Undo brings it back)",
    },
  ];
};

const project = ({ storage, toast, chain, editors, exceptions, selection }: Workspace): Command[] => [
  {
    id: "edit.exceptions",
    label: "Exceptions…",
    enabled: () => !!chain.path && !!storage.server,
    run: (event?: unknown) => exceptions.open(typeof event === "string" ? event : null),
    hint: 'The exceptions and reservations recorded from the deeds, and how each stands for the target: mark one that leaves no land out "Not an Exception"',
  },
  {
    id: "edit.target",
    label: "Target lot…",
    enabled: selection.canEdit,
    run: () => openFetched(({ chooseTarget }) => chooseTarget({ toast, chain, editors })),
    hint: "The lot this project is about: every exception in its deeds is settled for it. Once set, only you change it",
  },
];

const marking = ({ editors, selection, docViewer, manager, toast }: Workspace): Command[] => {
  if (!editors!.annotations) return [];
  const isInstruments = () => !!docViewer.entry && !docViewer.entry.loose && docViewer.pageCount > 0;
  return [
    {
      id: "edit.markWords",
      label: "Mark words in the document",
      checkbox: true,
      enabled: () => selection.canEdit() && isInstruments(),
      checked: () => docViewer.marking,
      run(wanted?: unknown) {
        const on = typeof wanted === "boolean" ? wanted : !docViewer.marking;
        if (on) manager.open("doc");
        docViewer.setMarking(on);
        if (on) toast(HOW_TO_MARK, false, MARKING_MS);
      },
      hint: "Annotate the deed: box words that name a grantor or grantee, a monument, a line or a lot",
    },
  ];
};
