import { grouped } from "../base";
import { formatAngle, formatBearing } from "./deeds/measures/bearing-label";
import type { Foot, LabelFormat, Precision } from "./deeds/measures/types";
import {
  annotate,
  BEARING_NAMES,
  BEARINGS,
  BUILT_IN,
  bearingChoice,
  DECIMALS,
  footOf,
  inOrder,
  keepAnnotate,
  keepBearing,
  keepDefault,
  keepRounding,
  keepTicks,
  NEW_PROJECT,
  normalize,
  ORDER,
  PROJECT_DECIMALS,
  type ProjectUnits,
  type Roundings,
  rounding,
  ticks,
  UNITS,
  type UnitCode,
  type UnitsDefault,
  userDefault,
} from "./units-choices";

/** In what units the open project works, and how this person wants its numbers shown. */
export interface UnitsView {
  /** The main unit; `also` are the others shown, and `shown` all of them. */
  unit: UnitCode;
  decimals: number;
  bearing: Precision;
  /** The foot that map coordinates are in. */
  foot: Foot;
  also: UnitCode[];
  shown: UnitCode[];
  /** Decimals of each unit shown. */
  rounding: Roundings;
  project: ProjectUnits | null;
  stated: boolean;
}

type Listener = (view: UnitsView) => void;

let project: ProjectUnits | null = null;
const listeners: Listener[] = [];

/** Takes the `units` value of the map that opened or changed; null when no map is open or it has none. */
function setProject(units: unknown): void {
  project = normalize(units);
  notify();
}

/** What decides wherever the person hasn't: the project's record, before there is one the person's default. */
const base = (): UnitsDefault => project ?? userDefault();

function current(): UnitsView {
  const { linear, decimals, bearing } = base();
  const shown = shownWith(linear);
  const unit = shown.includes(linear) ? linear : shown[0]!;
  const own = rounding();
  const roundings = Object.fromEntries(shown.map((code) => [code, own[code] ?? decimals])) as Roundings;
  return {
    unit,
    decimals: roundings[unit]!,
    bearing: bearingChoice() ?? bearing,
    foot: mapFoot(),
    also: shown.filter((code) => code !== unit),
    shown,
    rounding: roundings,
    project: project && { ...project },
    stated: project?.stated ?? false,
  };
}

const shown = (): UnitCode[] => shownWith(base().linear);

/** A project's unit shows without being ticked, until the person unticks it. One unit always shows. */
function shownWith(linear: UnitCode): UnitCode[] {
  const { on, off } = ticks();
  const codes = inOrder(off.includes(linear) ? on : [...on, linear]);
  return codes.length ? codes : [linear];
}

/** Shows these units. `ticked` is the one the person has just ticked: a project's own unit becomes theirs only so. */
function setShown(list: unknown, ticked?: unknown): boolean {
  const codes = Array.isArray(list) ? inOrder(list) : [];
  if (!codes.length) return false;
  const { linear } = base();
  const { on, off } = ticks();
  keepTicks({
    on: codes.filter((code) => code !== linear || on.includes(code) || code === ticked),
    off: ORDER.filter((code) => !codes.includes(code) && (code === linear || off.includes(code))),
  });
  notify();
  return true;
}

function setRounding(unit: unknown, decimals: unknown): boolean {
  const kept = keepRounding(unit, decimals);
  if (kept) notify();
  return kept;
}

function setBearing(bearing: unknown): void {
  keepBearing(bearing);
  notify();
}

function setDefault(units: unknown): void {
  keepDefault(units);
  notify();
}

function setAnnotate(on: unknown): void {
  keepAnnotate(on);
  notify();
}

/** Calls `listener` after every change of the project's units or this person's choices. Returns what ends that. */
function onChange(listener: Listener): () => void {
  listeners.push(listener);
  return () => {
    const at = listeners.indexOf(listener);
    if (at >= 0) listeners.splice(at, 1);
  };
}

function notify(): void {
  for (const listener of [...listeners]) {
    try {
      listener(current());
    } catch {
      // One window's trouble with the new units mustn't leave the others showing the old ones.
    }
  }
}

/** Without a project's record the map keeps the foot it was made in, whatever the person's default. */
const mapFoot = (): Foot => footOf(project?.linear);

/** Of the open map's foot, or of a map that works in this unit. */
const metersPerFoot = (linear: unknown = project?.linear): number => UNITS[footOf(linear)].m;

const mainUnit = (): UnitCode => current().unit;

const toUnit = (ft: number, unit: UnitCode = mainUnit()): number => (ft * metersPerFoot()) / UNITS[unit].m;

const fromUnit = (value: number, unit: UnitCode = mainUnit()): number => (value * UNITS[unit].m) / metersPerFoot();

const label = (unit: UnitCode = mainUnit()): string => UNITS[unit].short;

type Missing = null | undefined;

/** Map feet as a number in a unit, without the unit's name. */
function num(ft: number | Missing, opts: { unit?: UnitCode; decimals?: number } = {}): string {
  const unit = opts.unit ?? mainUnit();
  const decimals = opts.decimals ?? rounding()[unit] ?? base().decimals;
  return numberText(isFiniteNumber(ft) ? toUnit(ft, unit) : null, decimals);
}

/** A distance in the main unit, then in the others shown: "100.00 sft (30.480 m)". */
function dist(ft: number | Missing, opts: { alone?: boolean; decimals?: number } = {}): string {
  if (!isFiniteNumber(ft)) return "–";
  const view = current();
  const inUnit = (unit: UnitCode) =>
    `${numberText(toUnit(ft, unit), opts.decimals ?? view.rounding[unit]!)} ${UNITS[unit].short}`;
  const main = inUnit(view.unit);
  return opts.alone || !view.also.length ? main : `${main} (${view.also.map(inUnit).join(", ")})`;
}

/** A place on the map: "E 1,234.568  N 2,345.679 sft". */
function coord(e: number | Missing, n: number | Missing, opts: { unit?: UnitCode } = {}): string {
  const unit = opts.unit ?? mainUnit();
  return `E ${num(e, { unit })}  N ${num(n, { unit })} ${UNITS[unit].short}`;
}

function area(sqft: number | Missing, opts: { alone?: boolean } = {}): string {
  if (!isFiniteNumber(sqft)) return "–";
  const view = current();
  const places = view.decimals >= 3 ? 4 : 3;
  const sqm = sqft * metersPerFoot() ** 2;
  const units = opts.alone ? [view.unit] : [view.unit, ...view.also];
  return units.map((unit) => areaIn(unit, sqm, places)).join("; ");
}

const ACRE = 4046.8564224;
const SURVEY_ACRE = ACRE * 1.000004;

function areaIn(unit: UnitCode, sqm: number, places: number): string {
  if (unit === "m") return `${numberText(sqm, 0)} m² (${numberText(sqm / 10_000, places)} ha)`;
  const acres = sqm / (footOf(unit) === "us_ft" ? SURVEY_ACRE : ACRE);
  const inAcres = `${numberText(acres, places)} ac`;
  if (unit === "ch") return `${inAcres} (${numberText(acres * 10, places - 1)} sq ch)`;
  return `${numberText(sqm / UNITS[unit].m ** 2, 0)} sq ft (${inAcres})`;
}

const bearing = (az: number | Missing): string => formatBearing(az, { precision: current().bearing });

const angle = (deg: number): string => formatAngle(deg, { precision: current().bearing });

/** What a deed drawing is solved with: the project's foot, and labels in its main unit. */
const descdrawOptions = (): { foot: Foot; format: Required<LabelFormat> } => ({
  foot: mapFoot(),
  format: { bearing, angle, distance: (ft) => dist(ft, { alone: true }) },
});

/** The unit of a distance typed without one, as the deed reader names it. */
function typedUnit(): "ft" | "m" | "ch" {
  const unit = mainUnit();
  return unit === "us_ft" ? "ft" : unit;
}

/** "sft to 0.01, m to 0.001; bearings to the nearest second" */
function summary(): string {
  const view = current();
  const units = view.shown.map((unit) => `${UNITS[unit].short} to ${decimalsText(view.rounding[unit]!)}`);
  return `${units.join(", ")}; bearings to the ${BEARING_NAMES[view.bearing].toLowerCase()}`;
}

/** The step that a rounding rounds to: 0.01 for two decimals, 100 for -2. */
const decimalsText = (decimals: number): string =>
  decimals > 0 ? `0.${"1".padStart(decimals, "0")}` : String(10 ** -decimals);

const isFiniteNumber = (value: unknown): value is number => Number.isFinite(value);

function numberText(value: number | null, decimals: number): string {
  if (!isFiniteNumber(value)) return "–";
  // 0.015 ft by way of meters is 0.014999999999999998, and would round down.
  const exact = value && Number(value.toPrecision(14));
  const step = 10 ** Math.max(0, -decimals);
  const rounded = step > 1 ? Math.round(exact / step) * step : exact;
  return grouped(rounded, Math.max(0, decimals));
}

/** The one place that writes lengths, areas, coordinates, bearings and angles for people to read. */
export const CorvaneUnits = {
  UNITS,
  ORDER,
  DECIMALS,
  PROJECT_DECIMALS,
  BEARINGS,
  BEARING_NAMES,
  BUILT_IN,
  NEW_PROJECT,
  footOf,
  normalize,
  setProject,
  current,
  userDefault,
  shown,
  rounding,
  setDefault,
  setShown,
  setRounding,
  setBearing,
  annotate,
  setAnnotate,
  onChange,
  metersPerFoot,
  toUnit,
  fromUnit,
  num,
  label,
  dist,
  coord,
  area,
  bearing,
  angle,
  descdrawOptions,
  typedUnit,
  summary,
  decimalsText,
};
