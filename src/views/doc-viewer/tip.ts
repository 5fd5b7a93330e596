import { h } from "../../base";
import type { Annotation } from "../../chain/types";
import { KIND_WORD, LINKS } from "./kinds";
import type { ViewerOptions } from "./types";

/** A place in the window, as a pointer's event has it. */
export type Spot = Pick<MouseEvent, "clientX" | "clientY">;

export type Tip = ReturnType<typeof createTip>;

let count = 0;

/** What a highlight's words name, beside the pointer. */
export function createTip(pane: HTMLElement, describe: ViewerOptions["describe"]) {
  const el = h("div", { class: "doc-tip", role: "tooltip", id: `doc-tip-${++count}`, hidden: true });

  function move({ clientX, clientY }: Spot): void {
    const { left, top, width } = pane.getBoundingClientRect();
    const { offsetWidth, offsetHeight } = el;
    const x = Math.max(4, Math.min(clientX - left - offsetWidth / 2, width - offsetWidth - 4));
    const above = clientY - top - 14 - offsetHeight;
    el.style.translate = `${x}px ${above >= 0 ? above : clientY - top + 18}px`;
  }

  return {
    el,
    show: (annotation: Annotation, pointer: Spot) => {
      el.replaceChildren(...linesOf(annotation, describe));
      el.hidden = false;
      move(pointer);
    },
    move,
    hide: () => {
      el.hidden = true;
    },
  };
}

function linesOf({ target, quote, certainty, note }: Annotation, describe: ViewerOptions["describe"]): HTMLElement[] {
  const { kind, ids, role } = target;
  const noteLine = note && h("p", { text: note });
  if (kind === "name") {
    const about = describe?.({ kind, id: ids[0] ?? "", role });
    return [
      h("b", { text: `Name: ${about?.name || quote || ""}` }),
      about?.detail && h("p", { text: about.detail }),
      noteLine,
      h("em", { text: "Click to show them in Title Flow" }),
    ].filter((line) => !!line);
  }
  // A shore of several lines has one name.
  const names = new Set(ids.map((id) => describe?.({ kind, id })?.name || id));
  const link = LINKS.get(certainty || "direct"); // of a newer version's word nothing can be said
  return [
    h("b", { text: `${KIND_WORD.get(kind)}: ${[...names].join(", ")}` }),
    link && h("p", { "data-certainty": certainty || "direct", text: `${link.word} link: ${link.help}` }),
    noteLine,
    h("em", { text: "Click to show it on the map" }),
  ].filter((line) => !!line);
}
