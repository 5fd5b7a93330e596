import { isRecord } from "../../../base";
import type { FitClass, FitMeasure, FitVerdict, MapDoc } from "../../types";
import { againstParcels, measure, type Parcel } from "./measuring";
import { parcelKey, sameParcel } from "./parcelnames";

/** How well lots drawn from deeds agree with the map's: measured, judged and put in words. */
export const MapFit = {
  get DEFAULTS() {
    return defaults();
  },
  NOT_COMPARED: "Not compared",
  MAX_CLASSES: 6,
  clean,
  classes,
  problem,
  parcelKey,
  sameParcel,
  measure,
  measureParcels: (ring: readonly (readonly number[])[], parcels: readonly Parcel[], own?: string | null) =>
    againstParcels(ring, parcels, own),
  classify,
  describe,
};

const defaults = (): FitClass[] => [
  { name: "Matches map", corner_ft: 15, size_pct: 10 },
  { name: "Close to map", corner_ft: 40, size_pct: 25 },
  { name: "Map mismatch" },
];

const LONGEST_NAME = 40;

interface Cleaned {
  ok: boolean;
  classes: FitClass[];
  errors: string[];
}

/** A list of classes made safe to keep, with everything that is wrong with it. */
function clean(list: unknown): Cleaned {
  if (!Array.isArray(list) || !list.length)
    return { ok: false, classes: defaults(), errors: ["There must be at least one class."] };
  const errors = list.length > MapFit.MAX_CLASSES ? [`At most ${MapFit.MAX_CLASSES} classes.`] : [];
  const used = list.slice(0, MapFit.MAX_CLASSES);
  const names = new Set<string>();
  const classes = used.map((entry, i): FitClass => {
    const cls = { ...(isRecord(entry) ? entry : {}) } as FitClass;
    cls.name = String(cls.name ?? "")
      .replace(/\s+/g, " ")
      .trim()
      .slice(0, LONGEST_NAME);
    const label = cls.name || `Class ${i + 1}`;
    if (!cls.name) errors.push(`${label} needs a name.`);
    else if (names.has(cls.name.toLowerCase())) errors.push(`Two classes are called "${cls.name}".`);
    names.add(cls.name.toLowerCase());

    if (i === used.length - 1) {
      // It takes every lot that the others don't.
      delete cls.corner_ft;
      delete cls.size_pct;
      return cls;
    }
    cls.corner_ft = numberOf(cls.corner_ft);
    cls.size_pct = numberOf(cls.size_pct);
    if (!(cls.corner_ft > 0 && cls.corner_ft <= 100_000))
      errors.push(`"${label}": the corner limit must be a distance in feet above 0.`);
    if (!(cls.size_pct > 0 && cls.size_pct <= 1000))
      errors.push(`"${label}": the size limit must be a percentage above 0.`);
    return cls;
  });
  return { ok: !errors.length, classes, errors };
}

/** What was typed into a field is text; an empty one is no number. */
function numberOf(value: unknown): number {
  if (typeof value === "string" && value.trim()) return Number(value);
  return typeof value === "number" ? value : Number.NaN;
}

/** The map's own classes; a damaged list is never used halfway. */
function classes(doc: MapDoc | null | undefined): FitClass[] {
  const own = ownClasses(doc);
  return own?.ok ? own.classes : defaults();
}

/** Why the map's own classes can't be used, and the list to mend. */
function problem(doc: MapDoc | null | undefined): Pick<Cleaned, "errors" | "classes"> | null {
  const own = ownClasses(doc);
  return own && !own.ok ? { errors: own.errors, classes: own.classes } : null;
}

function ownClasses(doc: MapDoc | null | undefined): Cleaned | null {
  const fit = doc?.map_fit;
  return isRecord(fit) && fit.classes !== undefined ? clean(fit.classes) : null;
}

function classify(measure: FitMeasure | null, list?: readonly FitClass[] | null): FitVerdict {
  if (!measure) return { rank: -1, name: MapFit.NOT_COMPARED, last: false, compared: false };
  const classes = Array.isArray(list) && list.length ? (list as readonly FitClass[]) : defaults();
  const last = classes.length - 1;
  const within = classes.findIndex(
    ({ corner_ft = 0, size_pct = 0 }, i) =>
      i < last && corner_ft >= measure.max_ft && (measure.size_pct === null || size_pct >= measure.size_pct),
  );
  const rank = within < 0 ? last : within;
  return { rank, name: classes[rank]!.name, last: within < 0 && last > 0, compared: true };
}

/** "corners up to 12 ft off, 8% larger" */
function describe(measure: FitMeasure | null): string {
  if (!measure) return "no map lot to compare it with";
  const { max_ft, size_pct, size } = measure;
  const ft = max_ft < 10 ? Math.round(max_ft * 10) / 10 : Math.round(max_ft);
  const corners = `corners up to ${ft} ft off`;
  if (size_pct === null) return corners;
  return `${corners}, ${size_pct < 0.5 ? "the same size" : `${Math.round(size_pct)}% ${size}`}`;
}
