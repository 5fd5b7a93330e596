/*
 * Builds the elements of one row of the layer list from the layer and the map's state, and keeps
 * nothing itself. The controls have no handlers of their own: `data-dm` names the action and
 * `data-layer` on the row the layer. The list uses the same two attributes to find a control again
 * after the rows are rebuilt, so renaming one affects focus as well as clicks.
 */
import { h } from "../../../base";
import { icon } from "../../../frame";
import type { MapContext } from "../../context";
import { nameOf, typeLabel } from "../../layers/layer";
import type { MapLayer } from "../../types";
import { type Badge, markerOf, statusBadge } from "./marks";

/** One layer in the list: its eye, colour, name, lock and menu, and the question that its lock may ask. */
export function layerBar(map: MapContext, layer: MapLayer, index: number): HTMLElement {
  const { st } = map;
  const name = nameOf(layer);
  // True also when something inside the layer is selected. The name button counts as pressed only
  // when the selection is the layer itself.
  const chosen = st.sel?.layer === layer.id;
  // The cache has no entry for a layer that hasn't begun to load, which the badge reports as
  // loading. The last argument matters only to tiles.
  const badge = statusBadge(layer, st.cache.get(layer.id), !!st.doc?.geo);
  const state = `${chosen ? " chosen" : ""}${layer.visible ? "" : " off"}`;
  return h(
    "div",
    { class: `dm-layer${state}`, "data-layer": layer.id, role: "group", "aria-label": name },
    h(
      "div",
      { class: "dm-bar" },
      eye(layer, name),
      marker(map, layer, index),
      h(
        "button",
        {
          type: "button",
          class: "dm-layer-name",
          "data-dm": "select",
          title: name,
          "aria-pressed": String(chosen && st.sel?.kind === "layer"),
        },
        h("span", { class: "dm-layer-title", text: name }),
        h("span", { class: "dm-kind" }, typeLabel(layer.type), badge && badgeOf(badge)),
      ),
      map.placing.isMovable(layer) ? lock(map, layer) : h("span", { class: "dm-icon-gap" }),
      h(
        "button",
        {
          type: "button",
          class: "dm-icon",
          "data-dm": "more",
          title: "More",
          "aria-label": `More for ${name}`,
          "aria-haspopup": "dialog",
          "aria-expanded": "false",
        },
        icon("more"),
      ),
    ),
    st.pendingUnlock === layer.id && unlockQuestion(st.writable),
  );
}

/**
 * The label says what a click will do, so it changes with each click, while `data-dm` stays "vis"
 * and lets the focus find the new checkbox.
 */
function eye({ visible }: MapLayer, name: string): HTMLElement {
  const verb = visible ? "Hide" : "Show";
  const box = h("input", { type: "checkbox", "data-dm": "vis", "aria-label": `${verb} ${name}`, checked: !!visible });
  return h("label", { class: "dm-icon dm-eye", title: `${verb} layer` }, box, icon(visible ? "eye" : "eyeOff"));
}

function marker({ st }: MapContext, layer: MapLayer, index: number): HTMLElement {
  // `index` is the layer's place in the document, not in the list, which is shown in reverse.
  const mark = markerOf(layer, index, st.timeline);
  const element = h("span", { class: "dm-mark", "data-kind": mark?.kind });
  if (mark) element.style.background = mark.bg; // a colour from a file can't write other styles here
  return element;
}

const badgeOf = ({ text, kind, title }: Badge) =>
  h("span", { class: kind ? `dm-badge ${kind}` : "dm-badge", title, text });

/**
 * One button with two actions: a locked layer offers "unlock", an unlocked one "position". They
 * are enabled by different rules, as unlocking needs a writable map while positioning asks
 * `placing.canStart`. Because the action name flips, code that looks for this button has to try
 * both.
 */
function lock({ st, placing }: MapContext, layer: MapLayer): HTMLElement {
  const { locked } = layer;
  return h(
    "button",
    {
      type: "button",
      class: locked ? "dm-icon dm-lock" : "dm-icon dm-lock open",
      "data-dm": locked ? "unlock" : "position",
      title: locked ? "Locked: position known. Click to unlock." : "Unlocked: position unknown. Click to position it.",
      "aria-label": `${locked ? "Unlock" : "Position"} ${nameOf(layer)}`,
      disabled: !(locked ? st.writable : placing.canStart(layer)),
    },
    icon(locked ? "lock" : "unlock"),
  );
}

/**
 * Shown under the bar while `st.pendingUnlock` holds this layer's id. Keep stays enabled even
 * where the map can't be written, so the question can still be dismissed.
 */
const unlockQuestion = (writable: boolean) =>
  h(
    "div",
    { class: "dm-question" },
    h("span", { text: "Unlock and forget its position?" }),
    h("button", { type: "button", class: "btn small", "data-dm": "unlock-no", text: "Keep" }),
    h("button", {
      type: "button",
      class: "btn small primary",
      "data-dm": "unlock-yes",
      disabled: !writable,
      text: "Unlock",
    }),
  );
