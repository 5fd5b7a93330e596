import type { Card } from "./card";
import type { Picked } from "./state";

/** Points clicked on the map: of the sheet, or where they belong. */
export interface Picking {
  /** The next click on the map is that point. */
  pick(which: Picked): Promise<void>;
  stopPicking(): void;
  /** Of the two and two points, the first that isn't there yet. */
  nextPoint(): "a" | "b" | "a2" | "b2" | null;
}

const ORDER = ["a", "b", "a2", "b2"] as const;

export function create(card: Card): Picking {
  const { st, deedmap } = card;
  let last: unknown = null;

  async function pick(which: Picked): Promise<void> {
    const sheet = st.L;
    if (!sheet) return;
    const isOnMap = which === "a2" || which === "b2";
    st.picking = which;
    card.render();
    const asked = deedmap.pickPoint({ snap: isOnMap });
    last = asked;
    const point = await asked;
    // Another pick of the same point may have begun since.
    if (last !== asked || st.picking !== which || st.L !== sheet) return;
    st.picking = null;
    if (point && isOnMap) st.points[which] = [point.e, point.n];
    else if (point) {
      const spot = deedmap.mapToSheet(sheet.id, point.e, point.n, card.basePl());
      if (spot && which === "pin") st.pin = spot;
      else if (spot) st.points[which as "a" | "b"] = spot;
    }
    const isMatching = st.size === "manual" && st.manual === "points";
    const result = isMatching && point ? card.pointsResult() : null;
    if (result) card.tryPl(result);
    card.render();
    const next = nextPoint();
    if (isMatching && point && next) await pick(next);
  }

  function stopPicking(): void {
    if (!st.picking) return;
    st.picking = null;
    deedmap.cancelPick();
  }

  const nextPoint = () => ORDER.find((which) => !st.points[which]) ?? null;

  return { pick, stopPicking, nextPoint };
}
