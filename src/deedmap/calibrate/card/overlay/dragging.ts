import type { Feet, Placement } from "../../../types";
import { halfTurn, wholeTurn } from "../../numbers";
import type { Card } from "../card";
import { type Place, pinned } from "../placing";
import type { Spot } from "../state";

/** What a drag does at each move, from where it started. It answers null while there is nothing to do. */
export type Moved = (at: Spot) => void;
/** Begins at the first move: a click changes nothing. */
export type Drag = (start: Spot) => Moved;

/**
 * Makes a handle follow the pointer. The overlay is drawn again in every frame, so the handle that was grabbed is soon
 * gone: its window hears the rest, wherever the map is now.
 */
export function draggable(card: Card, element: Element, drag: Drag): void {
  element.addEventListener("pointerdown", (pressed) => {
    const press = pressed as PointerEvent;
    if (press.button !== 0) return;
    press.preventDefault();
    press.stopPropagation();
    const view = element.ownerDocument.defaultView!;
    const ending = new AbortController();
    const start = card.pointerAt(press);
    const sheet = card.st.L;
    let move: Moved | null = null;
    const follow = (heard: (event: PointerEvent) => void) => (event: PointerEvent) => {
      if (event.pointerId === press.pointerId) heard(event);
    };
    const end = follow(() => {
      ending.abort();
      card.render();
    });
    const { signal } = ending;
    view.addEventListener(
      "pointermove",
      follow((event) => {
        if (card.st.L !== sheet || !card.st.open) return ending.abort(); // the map was read again, or Edit was left
        move ??= drag(start);
        move(card.pointerAt(event));
      }),
      { signal },
    );
    view.addEventListener("pointerup", end, { signal });
    view.addEventListener("pointercancel", end, { signal });
  });
}

const bearingOf = ([e, n]: Feet, [e2, n2]: Feet): number => (Math.atan2(e2 - e, n2 - n) * 180) / Math.PI;

/** The sheet's own handles try placements on the map. */
export function sheetDrags(card: Card) {
  const { st, deedmap } = card;

  function started(): { base: Place; pin: Spot; pinAt: Feet; place: (at: Feet, scale: number, turn: number) => void } {
    const base = card.basePl();
    const size = deedmap.sheetSize(st.L!.id)!;
    const pin = card.pinSpot(size);
    const place = (at: Feet, scale: number, turn: number) =>
      card.tryPl({ ...base, ...pinned(size, pin, at, scale, turn) });
    return { base, pin, pinAt: mapOf(pin, base), place };
  }

  const mapOf = ([u, v]: Spot, placement: Placement): Feet => deedmap.sheetToMap(st.L!.id, u, v, placement)!;

  /** By the angle that the pointer sweeps round the pin. */
  const turn: Drag = (start) => {
    const { base, pinAt, place } = started();
    const from = bearingOf(pinAt, deedmap.toMap(...start));
    return (at) => {
      const here = deedmap.toMap(...at);
      if (here[0] === pinAt[0] && here[1] === pinAt[1]) return;
      place(pinAt, base.scale, halfTurn(base.rotation + bearingOf(pinAt, here) - from));
    };
  };

  /** By the pointer's reach along the line from the pin through the corner. It never flips. */
  const sizeFrom =
    (corner: Spot): Drag =>
    () => {
      const { base, pinAt, place } = started();
      const cornerAt = mapOf(corner, base);
      const [de, dn] = [cornerAt[0] - pinAt[0], cornerAt[1] - pinAt[1]];
      const reach = de * de + dn * dn;
      return (at) => {
        const [e, n] = deedmap.toMap(...at);
        const ratio = ((e - pinAt[0]) * de + (n - pinAt[1]) * dn) / reach;
        if (reach > 0) place(pinAt, base.scale * Math.max(0.01, ratio), base.rotation);
      };
    };

  const slide: Drag = () => {
    const { base, place } = started();
    return (at) => place(deedmap.toMap(...at), base.scale, base.rotation);
  };

  return { turn, sizeFrom, slide };
}

/** The striped bar and the arrow are moved on the sheet, which stays where it is. */
export function toolDrags(card: Card) {
  const { st } = card;

  /** Shifts by as much as the pointer has moved on the sheet. */
  function shifting(start: Spot, shift: (du: number, dv: number) => void): Moved {
    const from = card.toSheet(start);
    return (at) => {
      const here = card.toSheet(at);
      if (!from || !here) return;
      shift(here[0] - from[0], here[1] - from[1]);
      card.paint();
    };
  }

  const bar: Drag = (start) => {
    const { p0, p1 } = st.bar!;
    return shifting(start, (du, dv) => {
      st.bar = { p0: [p0[0] + du, p0[1] + dv], p1: [p1[0] + du, p1[1] + dv] };
    });
  };

  const barEnd =
    (end: "p0" | "p1"): Drag =>
    () =>
    (at) => {
      const here = card.toSheet(at);
      if (!here || !st.bar) return;
      st.bar[end] = here;
      card.paint();
    };

  const arrow: Drag = (start) => {
    const [u, v] = st.arrow!.at;
    return shifting(start, (du, dv) => {
      st.arrow!.at = [u + du, v + dv];
    });
  };

  const arrowTip: Drag = () => (at) => {
    const here = card.toSheet(at);
    if (!here || !st.arrow) return;
    const [du, dv] = [here[0] - st.arrow.at[0], here[1] - st.arrow.at[1]];
    if (!du && !dv) return;
    st.arrow.bearing = wholeTurn((Math.atan2(du, -dv) * 180) / Math.PI);
    card.showBearing();
    card.paint();
  };

  return { bar, barEnd, arrow, arrowTip };
}
