/** Which owner, deed or sheet the pointer is on. */
import { onNextPress } from "../../frame";
import { type DrawnRow, type DrawnSheet, drawnRow, drawnSheet, type Flow, isPanning } from "./context";

export function watchHover(flow: Flow): void {
  const { field } = flow.parts;
  const point = ({ target }: Event) => {
    if (isPanning(flow)) return;
    const row = drawnRow(flow, target);
    const sheet = !row && (target as Element).closest(".tf-heading") ? drawnSheet(flow, target) : null;
    const el = row?.el ?? sheet?.heading ?? null;
    if (el === hoveredElement(flow)) return;
    unhover(flow);
    if (row) hoverRow(flow, row);
    else if (sheet) hoverSheet(flow, sheet);
  };
  // Only a movement counts: a row that comes to lie under a still pointer isn't pointed at.
  field.addEventListener("pointermove", point);
  field.addEventListener("pointerout", ({ relatedTarget }) => {
    if (!hoveredElement(flow)?.contains(relatedTarget as Node | null)) unhover(flow);
  });

  let isFinger = false;
  field.addEventListener("pointerdown", ({ pointerType }) => (isFinger = pointerType !== "mouse"), true);
  field.addEventListener("click", (event) => {
    if (!isFinger) return;
    point(event);
    onNextPress(() => unhover(flow));
  });
}

function hoveredElement({ hovered }: Flow): Element | null {
  if (!hovered) return null;
  return "row" in hovered ? hovered.row.el : hovered.sheet.heading;
}

function hoverRow(flow: Flow, row: DrawnRow): void {
  const { r, el } = row;
  flow.hovered = { row };
  el?.classList.add("tf-hovered");
  if (r.type === "owner") flow.options.onOwnerHover?.(r.node);
  else flow.options.onHover?.(flow.chain?.graph.events.get(r.event) ?? null);
}

function hoverSheet(flow: Flow, sheet: DrawnSheet): void {
  flow.hovered = { sheet };
  sheet.heading.classList.add("tf-hovered");
  flow.options.onHover?.({ line: sheet.sh.line });
}

export function unhover(flow: Flow): void {
  const { hovered } = flow;
  if (!hovered) return;
  hoveredElement(flow)?.classList.remove("tf-hovered");
  flow.hovered = null;
  if ("row" in hovered && hovered.row.r.type === "owner") flow.options.onOwnerHover?.(null);
  else flow.options.onHover?.(null);
}
