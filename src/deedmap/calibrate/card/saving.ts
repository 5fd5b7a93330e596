import type { Calibration, Placement } from "../../types";
import { halfTurn } from "../numbers";
import type { Card } from "./card";
import { beforeOf, changed } from "./record";
import { rotText, scaleText, turnText } from "./words";

/** Everything that changes the sheet. Each answers whether it was saved; the map's window saves at once. */
export interface Saving {
  /** `mark` changes the ambiguous mark alone: what is being tried stays so. */
  commit(placement: Placement, patch: Calibration, message: string, options?: { mark?: boolean }): boolean;
  applySize(scale: number, patch: Calibration): boolean;
  applyRotation(rotation: number, patch: Calibration, message?: string): boolean;
  applyRough(): boolean;
  /** `noteOnly` says that it was marked before. */
  markAmbiguous(on: boolean, noteOnly?: boolean): boolean;
  undo(): void;
}

const LONGEST_NOTE = 500;
const STILL_MARKED = "It's still marked as ambiguous: untick that if the sheet is exact now.";
const GONE = "That sheet isn't shown on the open map any more, so nothing was changed.";

export function create(card: Card): Saving {
  const { st, deedmap, toast } = card;

  function isThere(): boolean {
    if (card.onMap()) return true;
    card.hide();
    toast(GONE, true);
    return false;
  }

  function commit(placement: Placement, patch: Calibration, message: string, { mark = false } = {}): boolean {
    if (!isThere()) return false;
    const sheet = st.L!;
    const before = beforeOf(sheet);
    const change = changed(sheet, placement, patch, mark ? null : new Date().toISOString());
    const tried = st.work;
    card.tryPl(null);
    if (!deedmap.updateLayer(sheet.id, change)) {
      toast("This map is read only, so the sheet can't be sized or turned.", true);
      return false;
    }
    if (mark && tried) card.tryPl(tried);
    const { ambiguous, size_method, rotation_method } = change.calibration;
    const isStale = !mark && ambiguous && size_method !== "rough" && rotation_method !== "rough";
    const words = [message, isStale && STILL_MARKED].filter(Boolean).join(" ");
    st.last = { sheet, before, message: words };
    card.render();
    return true;
  }

  function applySize(scale: number, patch: Calibration): boolean {
    if (!(scale > 0) || !Number.isFinite(scale)) {
      toast("That gives no size: check the numbers.", true);
      return false;
    }
    return commit({ ...card.basePl(), scale }, patch, `Sized: ${scaleText(scale, card.isPdf())}.`);
  }

  function applyRotation(rotation: number, patch: Calibration, message?: string): boolean {
    const turn = halfTurn(rotation);
    const said = Math.abs(turn) < 0.0005 ? "Turned so its top is north." : `Turned ${turnText(turn)}.`;
    return commit({ ...card.basePl(), rotation: turn }, patch, message ?? said);
  }

  const typedNote = () => st.typed.note.trim().slice(0, LONGEST_NOTE);

  function applyRough(): boolean {
    const placement = card.basePl();
    const patch: Calibration = { method: "manual", ambiguous: true };
    const words: string[] = [];
    if (st.size === "rough") {
      patch.size_method = "rough";
      words.push(`about ${scaleText(placement.scale, card.isPdf())}`);
    }
    if (st.rotation === "rough") {
      patch.rotation_method = "rough";
      words.push(`${rotText(placement.rotation)}, roughly`);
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

  function undo(): void {
    if (!st.last || st.last.sheet !== st.L || !isThere()) return;
    const { sheet, before } = st.last;
    if (!deedmap.updateLayer(sheet.id, before)) {
      toast("This map is read only, so the sheet can't be put back.", true);
      return;
    }
    st.last = null;
    card.tryPl(null);
    card.showSheet(); // the map leaves out one that has no place
    card.render();
    toast("Put the sheet back as it was.");
  }

  return { commit, applySize, applyRotation, applyRough, markAmbiguous, undo };
}
