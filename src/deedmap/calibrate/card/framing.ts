import type { Card } from "./card";
import { cornersOf } from "./placing";
import type { Spot } from "./state";

/** Tools and sheet are where they can be seen and reached: beside the card, or below or above it in a small map. */
export interface Framing {
  /**
   * Brings the whole sheet in view where the methods in use need it, or their tool is out of reach. `keepCard`: nothing
   * in the card moves.
   */
  ensureFramed(options?: { keepCard?: boolean }): void;
  /** The part of the map that the card leaves free, in its pixels. */
  freeArea(): Area;
}

export interface Area {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

const ROOM_BESIDE = 240;
const GAP = 8;
/** How far the card stands from the map's edge. */
const FROM_EDGE = 10;

export function create(card: Card): Framing {
  const { st, stage, deedmap } = card;

  function freeArea(): Area {
    const { clientWidth: right, clientHeight: bottom } = stage;
    const whole = { left: 0, top: 0, right, bottom };
    const { offsetLeft, offsetTop, offsetWidth, offsetHeight } = card.el;
    if (!st.open || !offsetWidth) return whole;
    const beside = { ...whole, left: offsetLeft + offsetWidth + GAP };
    if (right - beside.left > ROOM_BESIDE) return beside;
    const below = { ...whole, top: offsetTop + offsetHeight + GAP };
    const above = { ...whole, bottom: offsetTop - GAP };
    return [beside, below, above].reduce((best, area) => (narrowest(area) > narrowest(best) ? area : best));
  }

  const needsSheet = () =>
    (st.size === "manual" && st.manual === "handles") ||
    st.size === "bar" ||
    st.size === "rough" ||
    st.rotation === "rough";

  /** In a small map the card keeps to its upper part while the sheet has tools, and what is chosen there stays in sight. */
  function makeRoom(): void {
    const { el } = card;
    const isNarrow = stage.clientWidth - el.offsetLeft - el.offsetWidth - GAP <= ROOM_BESIDE;
    const hasTools = (st.shown.size || st.shown.rot) && (needsSheet() || st.rotation === "arrow");
    el.classList.toggle("short", isNarrow && hasTools);
    const chosen = el.querySelector<HTMLElement>(".sheet-section:focus-within");
    if (chosen && el.scrollHeight > el.clientHeight) el.scrollTop = chosen.offsetTop - GAP;
  }

  function ensureFramed({ keepCard = false } = {}): void {
    const size = st.L && deedmap.sheetSize(st.L.id);
    if (!st.open || card.el.hidden || !size || !stage.clientWidth) return;
    if (!keepCard) makeRoom();
    const area = freeArea();
    const pad = st.size === "rough" || st.rotation === "rough" ? 52 : 14; // the knob stands above the sheet
    const isFree = (spot: Spot) => {
      const [x, y] = card.onScreen(spot)!;
      return x >= area.left + pad && x <= area.right - pad && y >= area.top + pad && y <= area.bottom - pad;
    };
    const arrow = st.shown.rot && st.rotation === "arrow" && st.arrow?.len ? st.arrow : null;
    if ((!needsSheet() || cornersOf(size).every(isFree)) && (!arrow || isFree(arrow.at))) return;
    const { clientWidth: width, clientHeight: height } = stage;
    // The map itself keeps clear of its timeline, below which the card begins.
    const top = Math.max(0, area.top - card.el.offsetTop + FROM_EDGE);
    const insets = { left: area.left, top, right: width - area.right, bottom: height - area.bottom };
    deedmap.frameLayer(st.L!.id, { ...insets, margin: pad + 6 });
    if (!arrow) return;
    st.arrow = { at: arrow.at, bearing: arrow.bearing }; // as long as it is seen well at this scale
    card.readyArrow();
    card.paint();
  }

  return { ensureFramed, freeArea };
}

const narrowest = ({ left, top, right, bottom }: Area): number => Math.min(right - left, bottom - top);
