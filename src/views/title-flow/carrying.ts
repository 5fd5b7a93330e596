/** Moving a sheet by its heading, and putting every sheet back. */
import { followPointer } from "../../frame";
import { cancelFrame } from "../glide";
import { CLICK_REACH, type Flow, windowOf } from "./context";
import { drawJoins, layout, placeAt } from "./draw";
import { unhover } from "./hover";
import { snap } from "./layout";
import { hideNote } from "./note";
import { paint } from "./paint";
import type { MovedSheets } from "./types";

export function carrySheet(flow: Flow, heading: HTMLElement, press: PointerEvent): void {
  const { field } = flow.parts;
  const sheet = flow.drawn.find(({ el }) => el.contains(heading));
  if (!sheet) return;
  const from = { x: sheet.x, y: sheet.y };
  const page = windowOf(flow);
  let carried = false;
  let frame = 0;

  function move(event: PointerEvent): void {
    if (!sheet || !isOn()) return;
    const [dx, dy] = [event.clientX - press.clientX, event.clientY - press.clientY];
    if (!carried) {
      if (Math.hypot(dx, dy) < CLICK_REACH) return;
      carried = true;
      field.classList.add("tf-panning", "tf-carrying");
      sheet.el.classList.add("tf-raised");
      unhover(flow);
      hideNote(flow, true);
    }
    sheet.x = snap(from.x + dx / flow.view.k);
    sheet.y = snap(from.y + dy / flow.view.k);
    placeAt(sheet);
    cancelFrame(page, frame);
    frame = page.requestAnimationFrame(() => {
      drawJoins(flow);
      paint(flow);
    });
  }

  function stop(): void {
    cancelFrame(page, frame);
    flow.dropSheet = null;
    field.classList.remove("tf-panning", "tf-carrying");
    sheet?.el.classList.remove("tf-raised");
  }

  function release(): void {
    if (!sheet || !isOn()) return;
    stop();
    if (!carried) return;
    flow.justPanned = true;
    const [dx, dy] = [Math.round(sheet.x - sheet.ax), Math.round(sheet.y - sheet.ay)];
    if (dx || dy) flow.moved.set(sheet.sh.id, [dx, dy]);
    else flow.moved.delete(sheet.sh.id);
    keepMoved(flow);
    layout(flow);
  }

  const isOn = () => flow.dropSheet === stop;
  flow.dropSheet = stop;
  void followPointer(heading, press, move).then(release);
}

export function arrange(flow: Flow): void {
  if (flow.moved.size === 0) return;
  flow.moved.clear();
  keepMoved(flow);
  layout(flow);
}

const movedKey = ({ path }: Flow) => `flowSheets:${path}`;

function keepMoved(flow: Flow): void {
  if (flow.path) flow.options.store?.set(movedKey(flow), flow.moved.size > 0 ? movedSheets(flow) : null);
}

export function movedSheets({ moved }: Flow): MovedSheets {
  return Object.fromEntries([...moved].map(([id, [dx, dy]]) => [id, [dx, dy]]));
}

/** What the store holds may be anything. */
export function readMoved(flow: Flow): void {
  const kept: unknown = flow.path ? flow.options.store?.get(movedKey(flow), null) : null;
  const isOffset = (entry: unknown): entry is [number, number] =>
    Array.isArray(entry) && entry.length === 2 && entry.every(Number.isFinite);
  const offsets = kept && typeof kept === "object" ? Object.entries(kept) : [];
  flow.moved = new Map(offsets.filter((entry): entry is [string, [number, number]] => isOffset(entry[1])));
}
