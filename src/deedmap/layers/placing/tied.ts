import { Calibrate } from "../../calibrate";
import { isTied } from "../../calibrate/tie";
import type { Calibrates } from "../../calibrate/types";
import type { MapContext } from "../../context";
import { hasAgent } from "../../format";
import type { MapLayer } from "../../types";
import { nameOf } from "../layer";

type Followed = ReturnType<Calibrates["followSheet"]>;

/** Lots drawn from a sheet are tied to it: where the sheet goes, they go. */
export function create(map: MapContext) {
  const { st, deps } = map;

  /** The caller saves. */
  function followTied(sheet: MapLayer): Followed | null {
    if (!Calibrate || !st.doc || !st.writable || sheet.type !== "raster") return null;
    if (!sheet.locked || !sheet.placement || !st.doc.layers.some((layer) => isTied(layer, sheet))) return null;
    const { w, h } = st.cache.get(sheet.id) ?? {};
    if (!w || !h) {
      const advice = hasAgent(deps) ? " (or ask Merro to run its sheet script's retie)" : "";
      const reason = "the sheet isn't loaded. Show it, then move it again";
      deps.toast(`The lots tied to ${nameOf(sheet)} couldn't follow it: ${reason}${advice}.`, true);
      return null;
    }
    const followed = Calibrate.followSheet(st.doc.layers, sheet, { w, h });
    tell(sheet, followed);
    return followed;
  }

  function tell(sheet: MapLayer, { moved, missed }: Followed): void {
    const names = (ids: readonly string[]) => ids.map((id) => nameOf(map.layerById(id) ?? { id, type: "" })).join(", ");
    if (moved.length) {
      const [are, they] = moved.length > 1 ? ["are", "they"] : ["is", "it"];
      const lots = names(moved.map(({ layer }) => layer));
      deps.toast(`${lots} ${are} tied to ${nameOf(sheet)}, so ${they} moved with it.`);
    }
    if (missed.length)
      deps.toast(
        `${names(missed)} couldn't follow ${nameOf(sheet)}: the corners it was tied by are gone from it.`,
        true,
      );
  }

  return { followTied };
}
