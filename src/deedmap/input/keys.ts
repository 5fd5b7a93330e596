import { CorvaneKeys } from "../../frame";
import type { MapContext } from "../context";

const PANS = [
  ["map.panLeft", -1, 0],
  ["map.panRight", 1, 0],
  ["map.panUp", 0, 1],
  ["map.panDown", 0, -1],
] as const;
const PAN_PX = 60;

/** The keys while the canvas has the focus. Whoever takes one, takes it alone: Escape cancels one thing at a time. */
export function install(map: MapContext): void {
  const { st, els } = map;
  const { is } = CorvaneKeys;

  els.canvas.addEventListener("keydown", (event) => {
    const taken =
      drawsLots(event) ||
      (is(event, "map.cancel") && closeCard()) ||
      (st.place && (nudge(event) || turn(event))) ||
      (st.place && is(event, "map.finish") && finish()) ||
      (is(event, "map.cancel") && cancel()) ||
      zoom(event) ||
      (!st.place && pan(event));
    if (!taken) return;
    event.preventDefault();
    event.stopPropagation();
  });

  function drawsLots(event: KeyboardEvent): boolean {
    if (!map.lotEditor?.key(event)) return false;
    map.viewing.hold();
    return true;
  }

  function closeCard(): boolean {
    if (!st.lotCard) return false;
    map.hover.closeCard();
    return true;
  }

  const panOf = (event: KeyboardEvent) => PANS.find(([id]) => is(event, id, { loose: true }));

  /** A foot at a time; ten with Shift, a tenth of that with Alt. */
  function nudge(event: KeyboardEvent): boolean {
    const way = panOf(event);
    if (!way) return false;
    const step = (event.shiftKey ? 10 : 1) * (event.altKey ? 0.1 : 1);
    const { draft } = st.place!;
    draft.e += way[1] * step;
    draft.n += way[2] * step;
    return redrawDraft();
  }

  function turn(event: KeyboardEvent): boolean {
    const right = is(event, "map.turnRight", { loose: true });
    if (!right && !is(event, "map.turnLeft", { loose: true })) return false;
    map.placing.turnTo((st.place!.draft.rotation ?? 0) + (right ? 1 : -1) * (event.shiftKey ? 1 : 0.1));
    return redrawDraft();
  }

  function redrawDraft(): boolean {
    map.placing.syncFields();
    map.draw();
    return true;
  }

  function finish(): boolean {
    map.placing.finish(true);
    return true;
  }

  function cancel(): boolean {
    if (st.pick) map.picks.cancel();
    else if (st.place) map.placing.finish(false);
    else if (st.sel) {
      st.sel = null;
      map.layerList.render();
      map.inspector.render();
      map.draw();
    } else return false;
    return true;
  }

  function zoom(event: KeyboardEvent): boolean {
    const factor = is(event, "map.zoomIn") ? 1.4 : is(event, "map.zoomOut") ? 1 / 1.4 : 0;
    if (factor) map.viewing.zoomAt(factor);
    else if (is(event, "map.fit")) map.viewing.fit();
    else return false;
    return true;
  }

  function pan(event: KeyboardEvent): boolean {
    const way = panOf(event);
    if (!way) return false;
    map.viewing.pan(-way[1] * PAN_PX, way[2] * PAN_PX);
    return true;
  }
}
