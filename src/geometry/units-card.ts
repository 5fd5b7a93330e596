import { h } from "../base";
import { CorvaneUnits } from "./units";
import type { ProjectUnits } from "./units-choices";

/** What the card needs of the map window. */
export interface UnitsMap {
  readonly doc: { units?: unknown } | null;
  readonly path: string | null;
  /** The file can be written and the app is in Edit mode. */
  readonly writable: boolean;
  /** Merges the record into the map's units and saves; false when the map can't be changed. */
  setUnits(units: ProjectUnits): boolean;
}

export interface UnitsCardOptions {
  deedmap: UnitsMap;
  /** The area over the map in which cards float. */
  stage: HTMLElement;
  toast(text: string, isErr?: boolean): void;
}

export interface UnitsCardHandle {
  /** Shows or hides the card for the map that is open now. */
  check(): void;
  readonly shown: boolean;
}

/** Asks what units a project works in, over a map that has none yet and can be changed. It blocks nothing. */
function attach({ deedmap, stage, toast }: UnitsCardOptions): UnitsCardHandle {
  const card = h("section", { class: "units-card", "aria-label": "Units and rounding" });
  const place = h("div", { class: "units-card-place" }, card);
  place.hidden = true;
  stage.append(place);

  let showingFor: string | null = null;
  let putOff: string | null = null;

  function check(): void {
    const open = deedmap.doc ? deedmap.path : null;
    // The card asks again once another map has been open, but not for a reload or a moment without a map.
    if (open !== null && open !== putOff) putOff = null;
    if (open === null || open === putOff || !deedmap.writable || deedmap.doc?.units) hide();
    else if (open !== showingFor) show(open); // a card already up may hold half-made choices
  }

  function show(path: string): void {
    card.replaceChildren(...contents(use, decideLater));
    place.hidden = false;
    showingFor = path;
  }

  function hide(): void {
    if (card.contains(card.ownerDocument.activeElement)) stage.querySelector("canvas")?.focus({ preventScroll: true }); // else the keys start again from nowhere
    place.hidden = true;
    card.replaceChildren();
    showingFor = null;
  }

  function decideLater(): void {
    putOff = deedmap.path;
    hide();
  }

  function use(chosen: Omit<ProjectUnits, "stated">, asDefault: boolean): void {
    const before = deedmap.doc?.units as { stated?: unknown } | null | undefined;
    const record = { ...chosen, stated: Boolean(before?.stated) };
    if (!deedmap.setUnits(record)) {
      toast("This map can't be changed (View mode, or a read-only file).", true);
      return;
    }
    if (asDefault) CorvaneUnits.setDefault(record);
    toast(`${inWords(record)}${asDefault ? " Saved as your default." : ""}`);
    hide();
  }

  return {
    check,
    get shown() {
      return !place.hidden;
    },
  };
}

export const UnitsCard = { attach };

function inWords({ linear, decimals, bearing }: Omit<ProjectUnits, "stated">): string {
  const { UNITS, BEARING_NAMES, decimalsText } = CorvaneUnits;
  const bearings = BEARING_NAMES[bearing].toLowerCase();
  return `Units: ${UNITS[linear].name}, distances to ${decimalsText(decimals)}, bearings to the ${bearings}.`;
}

const LEAD =
  "Please select the display units and rounding for this project. Note that this setting does not affect the " +
  "precision of measurements, only the display on screen.";

type Use = (chosen: Omit<ProjectUnits, "stated">, asDefault: boolean) => void;

function contents(use: Use, decideLater: () => void): HTMLElement[] {
  const { UNITS, ORDER, PROJECT_DECIMALS, BEARINGS, BEARING_NAMES, decimalsText, userDefault } = CorvaneUnits;
  const start = userDefault();

  const unit = choice(ORDER, (code) => UNITS[code].name, start.linear);
  const decimals = choice(PROJECT_DECIMALS, (places) => `To ${decimalsText(places)}`, start.decimals);
  const bearing = choice(BEARINGS, (name) => BEARING_NAMES[name], start.bearing);
  const asDefault = h("input", { type: "checkbox" });

  const later = h("button", { type: "button", title: "Decide later", "aria-label": "Decide later" }, "×");
  later.addEventListener("click", decideLater);
  const done = h("button", { type: "button", class: "btn primary" }, "Use these");
  done.addEventListener("click", () => {
    use({ linear: unit.chosen(), decimals: decimals.chosen(), bearing: bearing.chosen() }, asDefault.checked);
  });

  return [
    h("header", {}, h("h2", {}, "Units & rounding"), later),
    h(
      "div",
      { class: "units-card-body" },
      h("p", {}, LEAD),
      h("label", {}, "Units", unit.list),
      h("label", {}, "Distances", decimals.list),
      h("label", {}, "Bearings", bearing.list),
      h("label", { class: "units-card-tick" }, asDefault, "Save as my default for new projects"),
      h(
        "p",
        { class: "units-card-note" },
        "You can change them later (Units & rounding, in DeedMap's units menu or View).",
      ),
    ),
    h("footer", {}, done),
  ];
}

/** A drop-down list of values under their names. */
function choice<T>(values: readonly T[], nameOf: (value: T) => string, start: T) {
  const list = h("select", { class: "field" }, ...values.map((value) => h("option", {}, nameOf(value))));
  list.selectedIndex = values.indexOf(start);
  return { list, chosen: () => values[list.selectedIndex]! };
}
