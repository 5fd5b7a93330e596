import { h } from "../../base";
import { Chain } from "../../chain";
import type { MapContext } from "../context";

const REST_MS = 300;

/** The lots on the canvas in words, for whoever can't see it: each with its owner on the timeline's date. */
export function lotsTeller({ st, els }: MapContext): () => void {
  const list = h("ul", { class: "dm-told", "aria-label": "Lots on the map", hidden: true });
  els.canvas.after(list);
  let told = "";
  let resting: ReturnType<typeof setTimeout> | undefined;

  function tell(): void {
    const lots = st.lotGroups.filter(({ label }) => label).sort((a, b) => byNumber.compare(a.label, b.label));
    const lines = new Set(lots.map(({ label, owner }) => Chain.lotTitle(label) + (owner && `: ${owner}`)));
    const words = [...lines].join("\n");
    if (words === told) return;
    told = words;
    list.hidden = !words;
    list.replaceChildren(...[...lines].map((text) => h("li", { class: "only-told", "data-words": text })));
  }

  // Frames run on every step of a pan, and of the date.
  return () => {
    clearTimeout(resting);
    resting = setTimeout(tell, REST_MS);
  };
}

const byNumber = new Intl.Collator("en", { numeric: true });
