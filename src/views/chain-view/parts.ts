import { h } from "../../base";
import type { ChainDoc } from "../../chain/types";
import { CorvaneKeys, icon } from "../../frame";
import type { IconName } from "../../frame/types";
import type { ScaleMode } from "../timeline";

/** The pane around the drawing: its header, the stage that the drawing fills, and what shows without a chain. */
export interface Parts {
  head: HTMLElement;
  stage: HTMLElement;
  /** Scrolls a drawing of many rows; the card stays over it. */
  scroller: HTMLElement;
  nothing: HTMLElement;
  name(doc: ChainDoc, path: string): void;
  sayNothing(message: string, heading?: string): void;
  showScale(mode: ScaleMode): void;
  /** `next` takes the keyboard's place when the button goes from under it. */
  showFit(zoomed: boolean, next: SVGElement): void;
}

const SCALES: [mode: ScaleMode, icon: IconName, word: string, tip: string][] = [
  ["fixed", "ruler", "Fixed", "the years are evenly spaced"],
  ["adaptive", "line", "Adaptive", "every deed gets its own space, and the years in between stretch or shrink to fit"],
];

export function createParts(act: { setScale(mode: ScaleMode): void; fit(): void }): Parts {
  const chainName = h("span", { class: "pane-subject ct-chain" });
  const fit = h(
    "button",
    { class: "btn small ct-fit", type: "button", "aria-label": "Fit the whole chain", hidden: true, onclick: act.fit },
    icon("fit"),
    h("span", { text: "Fit" }),
  );
  const scales = SCALES.map(([mode, picture, word, tip]) =>
    h(
      "button",
      {
        type: "button",
        "data-scale": mode,
        "aria-label": `${word} timeline`,
        title: `${word} timeline: ${tip}`,
        onclick: () => act.setScale(mode),
      },
      icon(picture),
      h("span", { text: word }),
    ),
  );
  const head = h(
    "div",
    { class: "pane-head ct-head" },
    icon("chain"),
    h("h2", { class: "pane-title", text: "Chain of Title" }),
    chainName,
    fit,
    h("div", { class: "ct-scale", role: "group", "aria-label": "Timeline spacing" }, ...scales),
  );
  const scroller = h("div", { class: "ct-scroller", role: "group", "aria-label": "Lots" });
  const message = h("p");
  const heading = h("h3");
  const nothing = h("div", { class: "ct-nothing" }, heading, message);

  return {
    head,
    stage: h("div", { class: "ct-stage" }, scroller),
    scroller,
    nothing,
    name({ title, example, rev }, path) {
      chainName.textContent = title || path;
      const lines = [
        `${title || ""}${example ? " (example data)" : ""}`,
        ...(path ? [path] : []),
        `Revision ${rev || 0}`,
      ];
      chainName.title = lines.join("\n");
    },
    sayNothing(text, title = "No chain of title yet") {
      heading.textContent = title;
      chainName.textContent = chainName.title = "";
      message.textContent = text;
      nothing.hidden = false;
    },
    showScale(mode) {
      for (const button of scales) button.setAttribute("aria-pressed", String(button.dataset.scale === mode));
    },
    showFit(zoomed, next) {
      if (!zoomed && !fit.hidden && fit.ownerDocument.activeElement === fit) next.focus({ preventScroll: true });
      fit.hidden = !zoomed;
      fit.title = `Fit: the whole chain across the window (${CorvaneKeys.label("chain.fit") || "0"}). Shift and scroll to move along the dates.`;
    },
  };
}
