import { h, svg } from "../../../base";
import type { MapFitting } from "../../parts";
import type { LotHit, LotKind } from "../../types";

const KINDS: Record<LotKind, string> = { monument: "Monument", line: "Line", parcel: "Lot" };

const CERTAINTIES = new Map([
  ["certain", "definite"],
  ["approximate", "approximate"],
  ["uncertain", "indefinite"],
]);

/** What the map knows of a feature, for the tooltip and the card. */
export function lotNodes(hit: LotHit, fitWords: MapFitting["words"]): HTMLElement[] {
  const title = h("strong", { text: `${KINDS[hit.kind]}: ${hit.name || hit.id}` });
  if (hit.kind !== "parcel") return [title, location(hit)];
  const { owner, since, asks, fit, drafter, edited } = hit;
  const nodes = [
    title,
    h("div", { text: `${owner || "Owner unknown"}${since ? `, since ${since.slice(0, 4)}` : ""}` }),
  ];
  if (asks) nodes.push(h("div", { class: "dm-asks", text: asks }));
  const mismatch = fit?.m && fit.cls.last;
  nodes.push(h("div", { class: mismatch ? "dm-fit mismatch" : "dm-fit", text: fitWords(fit) }));
  if (drafter) nodes.push(drafterRow(!!edited));
  return nodes;
}

function location({ certainty = "certain", info }: LotHit): HTMLElement {
  const words = `Location ${CERTAINTIES.get(certainty) ?? certainty}${info ? `: ${info}` : ""}`;
  return h("div", { class: "dm-certainty", "data-certainty": certainty, text: words });
}

function drafterRow(edited: boolean): HTMLElement {
  const words = edited ? "Drawn by Merro's Drafter, edited by hand" : "Drawn by Merro's Drafter";
  return h("div", { class: "dm-drafter" }, drafterLogo(), words, h("span", { class: "ui-chip", text: "Beta" }));
}

/** A drafting compass on a light blue disc. */
const drafterLogo = () =>
  svg(
    "svg",
    { viewBox: "0 0 16 16", width: 16, height: 16, "aria-hidden": "true" },
    svg("circle", { cx: 8, cy: 8, r: 8, fill: "#a9d4f5" }),
    svg("path", {
      d: "M8 2.5V4M8 5.2 4.8 12.8M8 5.2l3.2 7.6M5.8 10.2q2.2 1.2 4.4 0M9.2 5a1.2 1.2 0 1 1-2.4 0 1.2 1.2 0 0 1 2.4 0",
      fill: "none",
      stroke: "#17426b",
      "stroke-width": 1.2,
      "stroke-linecap": "round",
    }),
  );
