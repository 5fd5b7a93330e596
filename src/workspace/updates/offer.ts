import { h, keep, kept } from "../../base";
import { Dialogs } from "../../frame";
import type { Updates } from ".";
import { UPDATE_WORDS, updateVersion } from "./words";

const LATER = "corvane.next.updateLater";
const tab = () => sessionStorage;

/** Redraws the box in the corner that offers an update. It takes no focus: nothing about an update interrupts work. */
export function createOffer(updates: Pick<Updates, "now" | "restart" | "openDownload">): () => void {
  const list = kept<unknown>(LATER, [], tab);
  const putOff = new Set(Array.isArray(list) ? list : []);
  let box: HTMLElement | null = null;

  return () => {
    box?.remove();
    box = null;
    const { state = "", version: said } = updates.now ?? {};
    const version = updateVersion(said);
    const offer = `${state} ${version}`;
    const isReady = state === "ready";
    if (!version || !(isReady || state === "available") || putOff.has(offer)) return;

    const later = () => {
      putOff.add(offer);
      keep(LATER, [...putOff], tab); // unkept, it comes back with the next reload
      const held = box?.contains(document.activeElement);
      box?.remove();
      if (held) document.querySelector<HTMLElement>(".dm-stage canvas")?.focus({ preventScroll: true });
    };
    const act = isReady
      ? Dialogs.ui.button(UPDATE_WORDS.restart, updates.restart, { primary: true })
      : Dialogs.ui.button(UPDATE_WORDS.download, updates.openDownload, { primary: true });
    box = h(
      "div",
      { class: "update-offer", role: "status" },
      h("p", { text: UPDATE_WORDS[isReady ? "ready" : "available"](version) }),
      Dialogs.ui.button(UPDATE_WORDS.later, later),
      act,
    );
    document.body.append(box);
  };
}
