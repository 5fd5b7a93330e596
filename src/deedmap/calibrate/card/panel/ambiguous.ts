import { h } from "../../../../base";
import type { Card } from "../card";

/** Says that a sheet's scale and orientation are approximate, and why. */
export function ambiguousBox(card: Card): HTMLElement {
  const { st } = card;
  const { calibration } = st.L!;
  const isMarked = !!calibration?.ambiguous;
  const canMark = card.isPlaced() && !!calibration;
  const tick = h("input", {
    type: "checkbox",
    id: "sheet-ambiguous",
    checked: isMarked,
    disabled: !canMark,
    onchange() {
      if (!card.markAmbiguous(tick.checked)) tick.checked = !tick.checked;
    },
  });
  const words = "Ambiguous: its scale and orientation can't be determined precisely";
  const why = h("input", {
    class: "field",
    id: "sheet-why",
    type: "text",
    maxlength: 500,
    placeholder: "Why (optional): a sketch, no scale bar or north arrow…",
    "aria-label": "Why it is ambiguous",
    oninput() {
      st.typed.note = why.value;
    },
    onchange() {
      const saved = st.L?.calibration;
      if (saved?.ambiguous && why.value.trim() !== (saved.ambiguous_note ?? "")) card.markAmbiguous(true, true);
    },
  });
  why.value = st.typed.note;
  return h(
    "div",
    { class: isMarked ? "sheet-ambiguous marked" : "sheet-ambiguous" },
    h("label", { class: "tick", title: canMark ? null : "Size or turn the sheet first" }, tick, words),
    (isMarked || st.size === "rough" || st.rotation === "rough") && why,
  );
}
