import type { Calibration, Placement } from "../../types";
import { halfTurn } from "../numbers";
import type { Card } from "./card";
import { followers, isSamePlace, stateOf, takeBack } from "./following";
import { beforeOf, changed } from "./record";
import { rotText, scaleText, turnText } from "./words";

/**
 * Everything that changes the sheet. Each answers whether it was saved; the map's window saves at once. A menu's Apply
 * saves its own half, the size or the turn, and says how that was found: what is tried of the other goes on being tried.
 */
export interface Saving {
  /** `mark` changes the ambiguous mark alone. */
  commit(placement: Placement, patch: Calibration, message: string, options?: { mark?: boolean }): boolean;
  applySize(scale: number, patch: Calibration): boolean;
  applyRotation(rotation: number, patch: Calibration, message?: string): boolean;
  applyRough(): boolean;
  /** `noteOnly` says that it was marked before. */
  markAmbiguous(on: boolean, noteOnly?: boolean): boolean;
  /** The sheet is still as the last change left it: whatever was done since would be lost. */
  canUndo(): boolean;
  undo(): void;
}

const LONGEST_NOTE = 500;
const STILL_MARKED = "It's still marked as ambiguous: untick that if the sheet is exact now.";
const GONE = "That sheet isn't shown on the open map any more, so nothing was changed.";
const STOPPED = "Merro's reading was stopped.";

export function create(card: Card): Saving {
  const { st, deedmap, toast } = card;

  function isThere(): boolean {
    if (!card.onMap()) card.check(); // its map may have been read again just now
    if (card.onMap()) return true;
    toast(GONE, true);
    return false;
  }

  function commit(placement: Placement, patch: Calibration, message: string, { mark = false } = {}): boolean {
    if (!isThere()) return false;
    const sheet = st.L!;
    const shown = card.basePl().scale;
    const before = beforeOf(sheet);
    const change = changed(sheet, placement, patch, mark ? null : new Date().toISOString());
    const tied = followers(deedmap, sheet);
    const tried = st.work;
    card.tryPl(null);
    if (!deedmap.updateLayer(sheet.id, change)) {
      toast("This map is read only, so the sheet can't be sized or turned.", true);
      return false;
    }
    const rest = tried && restOf(tried, change.placement, patch);
    if (rest) card.tryPl(rest);
    // It would overwrite what was just set by hand.
    const isStopped = !mark && card.stopMerro();
    const { ambiguous, size_method, rotation_method } = change.calibration;
    const isStale = !mark && ambiguous && size_method !== "rough" && rotation_method !== "rough";
    const words = [message, isStopped && STOPPED, isStale && STILL_MARKED].filter(Boolean).join(" ");
    st.last = { before, after: stateOf(sheet), lots: tied.moved(), message: words };
    card.render();
    follow(shown);
    return true;
  }

  /** Whoever corrects a size a little goes on looking at the same corner. */
  function follow(shown: number): void {
    if (Math.abs(card.basePl().scale / shown - 1) > 0.1) card.ensureFramed({ keepCard: true, sized: true });
  }

  function applySize(scale: number, patch: Calibration): boolean {
    if (!(scale > 0) || !Number.isFinite(scale)) {
      toast("That gives no size: check the numbers.", true);
      return false;
    }
    return commit({ ...card.savedPl(), scale }, patch, `Sized: ${scaleText(scale, card.isPdf())}.`);
  }

  function applyRotation(rotation: number, patch: Calibration, message?: string): boolean {
    const turn = halfTurn(rotation);
    const said =
      Math.abs(halfTurn(turn - deedmap.sheetNorth())) < 0.0005
        ? "Turned so its top is north."
        : `Turned ${turnText(turn)}.`;
    return commit({ ...card.savedPl(), rotation: turn }, patch, message ?? said);
  }

  const typedNote = () => st.typed.note.trim().slice(0, LONGEST_NOTE);

  function applyRough(): boolean {
    const placement = card.draggedPl(st.size === "rough", st.rotation === "rough");
    const patch: Calibration = { method: "manual", ambiguous: true };
    const words: string[] = [];
    if (st.size === "rough") {
      patch.size_method = "rough";
      words.push(`about ${scaleText(placement.scale, card.isPdf())}`);
    }
    if (st.rotation === "rough") {
      patch.rotation_method = "rough";
      words.push(`${rotText(placement.rotation, deedmap.sheetNorth())}, roughly`);
    }
    if (!words.length) return false;
    const note = typedNote();
    if (note) patch.ambiguous_note = note;
    return commit(placement, patch, `Set by eye (${words.join("; ")}) and marked as ambiguous.`);
  }

  function markAmbiguous(on: boolean, noteOnly = false): boolean {
    if (!card.isPlaced()) return false;
    const patch = { ambiguous: on || undefined, ambiguous_note: (on && typedNote()) || undefined };
    const marked = noteOnly
      ? "Saved why it's ambiguous."
      : "Marked as ambiguous: its scale and orientation are approximate.";
    return commit(st.L!.placement!, patch, on ? marked : "No longer marked as ambiguous.", { mark: true });
  }

  const canUndo = () => !!st.L && stateOf(st.L) === st.last?.after;

  function undo(): void {
    if (!canUndo() || !isThere()) return;
    const { before, lots } = st.last!;
    const { id } = st.L!;
    const shown = card.basePl().scale;
    if (!takeBack(deedmap, lots, () => deedmap.updateLayer(id, before))) {
      toast("This map is read only, so the sheet can't be put back.", true);
      return;
    }
    card.stopMerro();
    st.last = null;
    card.dropTried(); // the map leaves out one that has no place
    card.render();
    follow(shown);
    toast("Put the sheet back as it was.");
  }

  return { commit, applySize, applyRotation, applyRough, markAmbiguous, canUndo, undo };
}

/** What is tried of a sheet beside the half that was saved. */
function restOf(tried: Placement, saved: Placement, { size_method, rotation_method }: Calibration): Placement | null {
  const { e, n, scale, rotation } = saved;
  const rest = { ...tried, ...(size_method && { e, n, scale }), ...(rotation_method && { rotation }) };
  return isSamePlace(rest, saved) ? null : rest;
}
