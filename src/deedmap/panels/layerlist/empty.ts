/*
 * Builds the card shown in place of a map, with a start button and a short list of existing maps.
 * The card is returned at once and the list is filled in later, so a slow listing doesn't hold up
 * the page. A `welcome` from the host replaces the heading, text and button, and then "New map"
 * isn't offered.
 */
import { atRest, counted, h } from "../../../base";
import { icon } from "../../../frame";
import type { MapContext } from "../../context";
import { hasAgent } from "../../format";
import type { MapListing } from "../../types";
import { entryButton } from "../entry";

/**
 * The first six are taken in the order `listMaps` gives them; nothing is sorted here.
 */
const RECENT = 6;

/** What covers the map while none is open: where to start. */
export function emptyCard(map: MapContext): HTMLElement {
  const { deps } = map;
  const { welcome } = deps;
  const start = hasAgent(deps) ? "Ask Merro to draw a deed, or open or start a map here." : "Open or start a map here.";
  const recent = h("div", { class: "dm-recent" });
  void atRest().then(async () => {
    // Checked before asking for the maps, which saves a request whose answer nobody would see.
    if (!recent.isConnected) return; // the page opened a map
    const maps = await map.changes.listMaps();
    recent.append(...maps.slice(0, RECENT).map(recentMap));
  });
  return h(
    "div",
    { class: "dm-empty-card" },
    h("span", { class: "dm-empty-icon" }, icon("map")),
    h("h2", { text: welcome?.title ?? "DeedMap" }),
    h("p", { text: welcome?.text ?? `Maps of deed drawings, plans, scans and imagery. ${start}` }),
    welcome && h("button", { type: "button", class: "btn primary", text: welcome.label, onclick: welcome.run }),
    recent,
    !welcome && h("button", { type: "button", class: "btn primary", "data-dm": "new", text: "New map" }),
  );
}

function recentMap({ path, title, layers, modified }: MapListing): HTMLElement {
  // Without a modification time only the layer count is left, and `join` adds no stray dot.
  const parts = [counted(layers, "layer"), modified && new Date(modified).toLocaleDateString()].filter(Boolean);
  return entryButton({ "data-dm-open": path }, title, parts.join(" · "));
}
