import { h } from "../../../base";
import { icon } from "../../../frame";
import type { LotEvidence, LotHit, Wording } from "../../types";

interface Account {
  /** Of a reference layer's feature: where it comes from. No deed speaks of it. */
  note: string | null;
  evidence: LotEvidence | null;
  open(wording: Wording): void;
}

export const closeButton = (close: () => void) =>
  h(
    "button",
    {
      type: "button",
      class: "icon-btn dm-card-close",
      title: "Close (Esc)",
      "aria-label": "Close",
      onclick: close,
    },
    icon("close"),
  );

/** What the deeds say of a line or monument, each wording with the way to it. */
export function accountNodes({ kind }: LotHit, { note, evidence, open }: Account): HTMLElement[] {
  if (note) return [h("p", { class: "dm-card-note", text: note })];
  const { best, original, count = 0 } = evidence ?? {};
  if (!best)
    return [h("p", { class: "dm-card-note", text: `No deed in the chain of title describes this ${kind} yet.` })];

  const made = kind === "line" ? "created this line" : "first called for it";
  const section = (title: string, wording: Wording, about = "") =>
    wordingSection(`${title} · ${wording.label}${about} · ${wording.certainty}`, wording, open);
  const isBoth = original?.event === best.event && original.annotation === best.annotation;
  const nodes = isBoth
    ? [section("Original and best wording", best, ` (${made})`)]
    : [section("Best wording", best), ...(original ? [section("Original wording", original, ` (${made})`)] : [])];
  if (count > 1) {
    const text = `Described in ${count} places in the deeds; those deeds are ringed in the Chain of Title.`;
    nodes.push(h("p", { class: "dm-card-note", text }));
  }
  return nodes;
}

function wordingSection(title: string, wording: Wording, open: Account["open"]): HTMLElement {
  const { label, ref, quote, note } = wording;
  const where = `Open the ${label}${ref ? ` (${ref})` : ""} in the document window, at these words`;
  return h(
    "section",
    { class: "dm-wording" },
    h("h3", { text: title }),
    quote && h("blockquote", { text: `“${quote}”` }),
    note && h("p", { text: note }),
    h("button", {
      type: "button",
      class: "btn small",
      title: where,
      text: `Open the ${label}`,
      onclick: () => open(wording),
    }),
  );
}
