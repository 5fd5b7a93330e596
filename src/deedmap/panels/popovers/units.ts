import { h } from "../../../base";
import { CorvaneUnits } from "../../../geometry";
import type { UnitCode } from "../../../geometry/types";
import type { MapContext } from "../../context";
import { hasAgent } from "../../format";
import { entryButton } from "../entry";

/** This person's display choices: every change shows everywhere at once. */
export function openUnits(map: MapContext): boolean {
  const { els, deps } = map;
  if (els.unitsBtn.hidden || !els.unitsBtn.getClientRects().length) return false;

  const rows = CorvaneUnits.ORDER.map((unit) => unitRow(unit, () => follow()));
  const follow = () => {
    for (const row of rows) row.follow();
  };
  follow();

  const bearings = h(
    "select",
    { class: "field", "aria-label": "Bearings' rounding", onchange: () => CorvaneUnits.setBearing(bearings.value) },
    ...CorvaneUnits.BEARINGS.map((value) => h("option", { value, text: CorvaneUnits.BEARING_NAMES[value] })),
  );
  bearings.value = CorvaneUnits.current().bearing;

  const panel = h(
    "div",
    { class: "dm-menu dm-units-panel", role: "group", "aria-label": "Units and rounding" },
    h("h2", { class: "dm-menu-heading", text: "Units & rounding" }),
    ...rows.map(({ row }) => row),
    h("div", { class: "dm-unit" }, h("span", { text: "Bearings" }), bearings),
    ...(hasAgent(deps) ? [h("hr"), annotating()] : []),
    h("hr"),
    entryButton(
      { "data-dm": "unit-settings" },
      "Project's units…",
      "The project's own units and rounding, and your default for new projects",
    ),
  );
  map.popovers.open(els.unitsBtn, panel, { focus: false });
  const ticked = rows.filter(({ tick }) => tick.checked);
  // The only unit can't be unticked, and a box that is switched off takes no keys: its rounding does.
  (ticked.find(({ tick }) => !tick.disabled)?.tick ?? ticked[0]?.rounding)?.focus();
  return true;
}

function unitRow(unit: UnitCode, changed: () => void) {
  const { name } = CorvaneUnits.UNITS[unit];
  const tick = h("input", { type: "checkbox", onchange: show });
  const rounding = h(
    "select",
    {
      class: "field",
      "aria-label": `Rounding for ${name}`,
      onchange: () => CorvaneUnits.setRounding(unit, Number(rounding.value)),
    },
    ...CorvaneUnits.DECIMALS.map((decimals) =>
      h("option", { value: decimals, text: CorvaneUnits.decimalsText(decimals) }),
    ),
  );
  const label = h("label", { class: "tick" }, tick, name);

  function show(): void {
    const others = CorvaneUnits.current().shown.filter((other) => other !== unit);
    if (tick.checked) CorvaneUnits.setShown([...others, unit], unit);
    else CorvaneUnits.setShown(others);
    changed();
  }

  function follow(): void {
    const { shown, rounding: decimals } = CorvaneUnits.current();
    tick.checked = shown.includes(unit);
    tick.disabled = tick.checked && shown.length === 1;
    label.title = tick.disabled ? "One unit stays ticked" : "";
    rounding.hidden = !tick.checked;
    rounding.value = String(decimals[unit] ?? 2);
  }

  return { row: h("div", { class: "dm-unit" }, label, rounding), tick, rounding, follow };
}

function annotating(): HTMLElement {
  const tick = h("input", { type: "checkbox", onchange: () => CorvaneUnits.setAnnotate(tick.checked) });
  tick.checked = CorvaneUnits.annotate();
  return h(
    "label",
    { class: "dm-annotate" },
    tick,
    h("b", { text: "Auto-annotate measurements" }),
    h("span", { text: "Merro notes each measurement in the documents in every unit ticked above." }),
  );
}
