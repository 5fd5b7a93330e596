import { h } from "../base";

let isAsOnScreen = false;

/** Calls `hear` when the page gets narrow, or wide again: on paper, too, unless that shows it as the screen does. */
export const onNarrow = (narrow: MediaQueryList, hear: () => void): void =>
  narrow.addEventListener("change", () => isAsOnScreen || hear());

/**
 * Every window has its place for the screen: paper of another shape would cut some off, and lack others. What may be longer
 * than the screen is laid out for the paper: a narrow page's one column, a dialog, and a deed's page alone.
 */
export function printAsOnScreen(narrow: MediaQueryList): void {
  const paper = document.head.appendChild(h("style"));
  addEventListener("beforeprint", () => {
    isAsOnScreen = !narrow.matches && !document.querySelector(".dlg-back, .doc-viewer.full");
    const margin = innerWidth / 32; // printers leave an edge white
    const size = `${innerWidth + 2 * margin}px ${innerHeight + 2 * margin}px`;
    paper.textContent = isAsOnScreen ? `@page { size: ${size}; margin: ${margin}px }` : "";
  });
  addEventListener("afterprint", () => {
    isAsOnScreen = false;
  });
}
