import { CorvaneUnits } from "../geometry";
import type { MapContext } from "./context";

/** What changes under the map: its size, the theme, the units, and the page when it closes. */
export function install(map: MapContext): void {
  const { st, els } = map;

  let inSight = false;
  new ResizeObserver(() => {
    map.draw();
    const { w, h } = map.size();
    const appeared = !inSight && w > 0 && h > 0;
    inSight = w > 0 && h > 0;
    // A map that opened out of sight can be fitted now.
    if (appeared && st.fitPending && st.doc) map.viewing.fit(st.fitPending.onlyDrawings);
  }).observe(els.stage);

  const forgetColors = () => {
    st.colors = null;
    map.draw();
  };
  matchMedia("(prefers-color-scheme: dark)").addEventListener("change", forgetColors);
  new MutationObserver(forgetColors).observe(document.documentElement, {
    attributeFilter: ["data-theme", "data-look"],
  });

  // Paper has another shape, and nothing is painted for it: stretched there, the land would be out of shape.
  window.addEventListener("beforeprint", () => {
    const { w, h } = map.size();
    els.stage.style.setProperty("--screen-w", `${w}px`);
    els.stage.style.setProperty("--screen-shape", `${w / h || 1}`);
    els.stage.style.setProperty("--scale-part", `${els.scale.offsetWidth / w || 0}`);
  });

  window.addEventListener("beforeunload", () => void map.saving.finish());

  syncUnits();
  CorvaneUnits.onChange(() => {
    syncUnits();
    if (!st.doc) return;
    for (const layer of st.doc.layers) {
      const entry = st.cache.get(layer.id);
      // Its labels are written in the units it was solved with.
      if (entry?.solve && entry.dd) entry.dd = entry.solve(layer);
    }
    map.renderAll();
    map.placing.renderBar();
  });

  function syncUnits(): void {
    els.unitsBtn.textContent = CorvaneUnits.label();
    els.unitsBtn.title = `Units & rounding: ${CorvaneUnits.summary()}`;
  }
}
