import { h } from "../../../base";
import { icon } from "../../../frame";
import { CorvaneUnits } from "../../../geometry";
import type { UnitCode } from "../../../geometry/types";
import type { MapContext } from "../../context";
import type { MapLayer, Placement } from "../../types";
import { extension, nameOf } from "../layer";

type Key = "e" | "n" | "rotation" | "scale";

/** The bar of the layer being positioned: what can be done, its numbers, Cancel and Lock. */
export function create(map: MapContext) {
  const { st, els } = map;
  const { placebar } = els;

  function renderBar(): void {
    const layer = map.layerById(st.place?.id);
    placebar.hidden = !layer;
    placebar.replaceChildren(...(layer ? barOf(layer) : []));
    if (layer) syncFields();
  }

  function barOf(layer: MapLayer): HTMLElement[] {
    const title = `${st.place!.wasLocked ? "Adjusting" : "Positioning"} ${nameOf(layer)}`;
    const fields = [
      field("e", "E", 1, unitOf("E")),
      field("n", "N", 1, unitOf("N")),
      field("rotation", "Rotate", 0.01, "°"),
    ];
    if (layer.type !== "descdraw") fields.push(field("scale", "Scale", 0.001, scaleUnit(layer)));
    const lock = h(
      "button",
      { type: "button", class: "btn small primary", "data-dm": "place-lock" },
      icon("lock"),
      "Lock position",
    );
    return [
      h("strong", { class: "dm-place-title", text: title }),
      h("span", { class: "dm-place-hint", text: hintOf(layer) }),
      h("div", { class: "dm-place-fields" }, ...fields),
      h(
        "div",
        { class: "dm-place-ends" },
        h("button", { type: "button", class: "btn small", "data-dm": "place-cancel", text: "Cancel" }),
        lock,
      ),
    ];
  }

  function hintOf({ type }: MapLayer): string {
    const wheel =
      type === "descdraw" ? map.placing.sheetUnder() && "wheel sizes the tax map" : "square or wheel scales";
    return ["Drag to move", "orange knob rotates", wheel, "arrow keys nudge"].filter(Boolean).join(" · ");
  }

  function scaleUnit({ type, src, id }: MapLayer): string {
    if (type === "cad") return "ft/unit";
    return extension(st.files.get(id)?.name ?? src ?? "") === "pdf" ? "ft/pt" : "ft/px";
  }

  function field(key: Key, label: string, step: number, unit: string | HTMLElement): HTMLElement {
    const input = h("input", { type: "number", class: "field", step, "data-dm": key, "aria-label": label });
    return h("span", { class: "dm-place-field" }, h("span", { "aria-hidden": "true", text: label }), input, unit);
  }

  /** Where several units are shown, E and N are typed in whichever the user picks; the map keeps feet. */
  function unitOf(axis: "E" | "N"): string | HTMLElement {
    const { shown } = CorvaneUnits.current();
    if (shown.length < 2) return CorvaneUnits.label(placeUnit());
    const choices = shown.map((unit) => h("option", { value: unit, text: CorvaneUnits.label(unit) }));
    const list = h("select", { class: "field", "aria-label": `${axis} in` }, ...choices);
    list.addEventListener("change", () => {
      st.place!.unit = list.value as UnitCode;
      syncFields();
    });
    return list;
  }

  function placeUnit(): UnitCode {
    const { shown, unit } = CorvaneUnits.current();
    const picked = st.place?.unit;
    return picked && (shown as UnitCode[]).includes(picked) ? picked : unit;
  }

  /** The fields follow the draft, but never overwrite what is being typed. */
  function syncFields(): void {
    if (!st.place) return;
    const focused = placebar.ownerDocument.activeElement;
    for (const input of placebar.querySelectorAll("input"))
      if (input !== focused) input.value = placeValue(input.dataset.dm as Key, st.place.draft);
    for (const list of placebar.querySelectorAll("select")) list.value = placeUnit();
  }

  function placeValue(key: Key, draft: Placement): string {
    if (key === "scale") return String(Number((draft.scale ?? 1).toPrecision(6)));
    if (key === "rotation") return (draft.rotation ?? 0).toFixed(3);
    const unit = placeUnit();
    return CorvaneUnits.toUnit(draft[key], unit).toFixed(Math.max(2, CorvaneUnits.current().rounding[unit] ?? 2));
  }

  function typePlacing(key: Key, text: string): void {
    const value = Number.parseFloat(text);
    if (!st.place || !Number.isFinite(value) || (key === "scale" && value <= 0)) return;
    if (key === "rotation") map.placing.turnTo(value);
    else if (key === "scale") map.placing.scaleTo(value);
    else {
      const feet = CorvaneUnits.fromUnit(value, placeUnit());
      st.place.draft[key] = feet;
      st.place.typed = { ...st.place.typed, [key]: feet };
    }
    syncFields();
    map.draw();
  }

  return { renderBar, syncFields, unit: placeUnit, type: typePlacing };
}
