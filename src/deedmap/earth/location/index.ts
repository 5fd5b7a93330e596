import { fetchedAtRest } from "../../../base";
import { Dialogs } from "../../../frame";
import { loadCorvaneCRS } from "../../../geometry";
import type { MapContext } from "../../context";
import type { Location } from "../../parts";

/** Puts the map on the earth, in a panel whose code comes when the page rests, or when it is first opened. */
export function create(map: MapContext) {
  const { st } = map;
  const placing = fetchedAtRest(() => Promise.all([import("./placing"), loadCorvaneCRS()]));
  let panel: Location["openPanel"] | null = null;

  async function openPanel(draft?: unknown): Promise<void> {
    const { path } = st;
    await Dialogs.openWhenHere(placing(), async ([{ create }, crs]) => {
      panel ??= create(map, crs);
      if (st.path === path) await panel(draft);
    });
  }

  return {
    openPanel,
    open() {
      if (st.doc && st.writable) void openPanel();
    },
  } satisfies Location;
}
