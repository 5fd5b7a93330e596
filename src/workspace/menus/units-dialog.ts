import { h } from "../../base";
import { Dialogs } from "../../frame";
import type { DialogHandle } from "../../frame/types";
import { CorvaneUnits } from "../../geometry";
import type { Workspace } from "../types";

type Units = ReturnType<typeof CorvaneUnits.userDefault>;

type Needs = Pick<Workspace, "edition" | "map" | "unitsCard">;

/** The project's own units, and this person's for new projects. */
export function unitsDialog({ edition, map, unitsCard }: Needs): void {
  const kept = CorvaneUnits.normalize(map.doc?.units);
  const own = CorvaneUnits.userDefault();
  const { path } = map;
  const canChange = !!map.path && map.writable && !edition.VIEWER;
  const project = canChange ? unitRows(kept ?? own) : null;
  const usual = unitRows(own);

  Dialogs.open({
    title: "Project's units",
    wide: true,
    body: h(
      "div",
      { class: "units-dialog", "data-work": "line" },
      Dialogs.ui.group(
        "This project",
        project?.rows ?? [hint(inWords(kept, { isOpen: !!map.path, canEdit: edition.EDITS }))],
      ),
      project && hint(KEPT),
      Dialogs.ui.group("My default for new projects", usual.rows),
      hint(
        "The units you see, and their rounding, are in DeedMap's Units & rounding (the units button in its toolbar).",
      ),
    ),
    actions: [{ label: "Cancel" }, { label: "Save", primary: true, run: save }],
  });

  function save(dialog: DialogHandle): boolean {
    const chosen = project?.read();
    const isNew = chosen && (!kept || FIELDS.some((key) => String(kept[key]) !== String(chosen[key])));
    CorvaneUnits.setDefault(usual.read());
    const saved = !isNew || (map.path === path && map.setUnits({ ...chosen, stated: kept?.stated === true }));
    unitsCard?.check();
    if (!saved) dialog.setStatus(map.path === path ? NOT_NOW : ANOTHER_MAP, true);
    return saved;
  }
}

const FIELDS = ["linear", "decimals", "bearing"] as const;
const ANOTHER_MAP = "Another project was opened meanwhile, so only your default was saved.";
const NOT_NOW = "This project can't be changed now, so only your default was saved.";
const KEPT = "Kept in the project's map. Changing the units never moves anything drawn; it changes what's shown.";

const hint = (text: string): HTMLElement => h("p", { class: "hint", text });

const step = (decimals: number): string => (decimals ? (10 ** -decimals).toFixed(decimals) : "1");

function unitRows({ linear, decimals, bearing }: Units) {
  const { ORDER, UNITS, PROJECT_DECIMALS, BEARINGS, BEARING_NAMES } = CorvaneUnits;
  const units = choice(ORDER, linear, (unit) => UNITS[unit].name);
  const distances = choice(PROJECT_DECIMALS, decimals, (places) => `To ${step(places)}`);
  const bearings = choice(BEARINGS, bearing, (precision) => BEARING_NAMES[precision]);
  return {
    rows: [
      Dialogs.ui.row({ title: "Units", control: units.el }),
      Dialogs.ui.row({ title: "Distances", control: distances.el }),
      Dialogs.ui.row({ title: "Bearings", control: bearings.el }),
    ],
    read: (): Units => ({ linear: units.value(), decimals: distances.value(), bearing: bearings.value() }),
  };
}

function choice<T extends string | number>(values: readonly T[], now: T, nameOf: (value: T) => string) {
  const el = h("select", { class: "field" }, ...values.map((value) => h("option", { value, text: nameOf(value) })));
  el.value = String(now);
  return { el, value: () => values.find((value) => String(value) === el.value) ?? now };
}

function inWords(units: Units | null, { isOpen, canEdit }: { isOpen: boolean; canEdit: boolean }): string {
  if (!isOpen) return "Open a map first.";
  const advice = (what: string) => (canEdit ? ` Turn on View › Edit mode to ${what} them.` : "");
  if (!units) return `Not chosen yet.${advice("choose")}`;
  const { linear, decimals, bearing } = units;
  const name = CorvaneUnits.UNITS[linear].name;
  return `${name}, distances to ${step(decimals)}, bearings to the ${CorvaneUnits.BEARING_NAMES[bearing].toLowerCase()}.${advice("change")}`;
}
