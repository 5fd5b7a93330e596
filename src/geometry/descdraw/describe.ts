/*
 * Turns a solved course into the plain record that the map shows, and measures the extent of the
 * whole drawing. `describeLine` settles the line's style first, because the style decides whether
 * a locus is added, then fills in values, labels and geometry. Labels and `derived` both go by the
 * source of the working azimuth and length, so the reader can tell a computed value from one in
 * the deed. `computeBounds` works later, on finished lines, and needs the `arc` and `locus` set
 * here.
 */
import { formatFeet } from "../deeds/call/distance";
import { formatAngle, formatBearing } from "../deeds/measures/bearing-label";
import { UNIT_LABEL } from "../deeds/measures/length-units";
import { arcBetween } from "./arc";
import { azimuthOf, type Course, computable, lengthOf, plus } from "./course";
import type {
  DrawingBounds,
  LineStyle,
  Position,
  SolvedArc,
  SolvedDrawing,
  SolvedLine,
  ValueSource,
} from "./drawing-types";

/** A course as the map draws and shows it. */
export function describeLine(course: Course): SolvedLine {
  const { bearing, distance, azimuth, length, from, to } = course;
  const [a, b] = [from.at, to.at];
  const style = styleOf(course);
  // The ends are copied, so moving them leaves the points alone; `refs` is still the course's own
  // array. `bearing` and `distance` keep the deed's reading beside the `working` value that was
  // used, which may exist even where the deed's is unknown.
  const line: SolvedLine = {
    id: course.id,
    from: from.id,
    to: to.id,
    kind: course.kind,
    text: course.text,
    hasCall: course.hasCall,
    adjoiner: course.adjoiner,
    along: course.along,
    notes: course.notes,
    refs: course.refs,
    placed: Boolean(a && b),
    provisional: from.provisional || to.provisional,
    a: a && { ...a },
    b: b && { ...b },
    style,
    derived: derivedOf(course),
    bearing: { ...bearing, working: azimuth?.value ?? null, source: azimuth?.source ?? null },
    distance: {
      status: distance.status,
      text: distance.text,
      ft: distance.ft,
      unit: distance.unit,
      value: distance.value ?? null,
      working: length?.value ?? null,
      source: length?.source ?? null,
      estimate: distance.estimate ?? null,
    },
    labels: labelsOf(course),
  };
  if (course.inferredOf !== undefined) line.inferredOf = course.inferredOf;
  if (course.residual !== undefined) line.residual = course.residual;
  if (course.closeGap !== undefined) line.closeGap = course.closeGap;
  if (a && b) {
    const drawn = plus(b, a, -1);
    // Measured between the two placed ends, not taken from the working values, so it can differ
    // from the call.
    line.inverse = { az: azimuthOf(drawn), ft: lengthOf(drawn) };
    if (computable(course.curve)) line.arc = arcBetween(a, b, course.curve);
  }
  // Needs a length other than zero: the far corner then lies somewhere on a circle of that radius
  // around `a`.
  if (style === "unknown-bearing" && a && length?.value)
    line.locus = { c: { ...a }, r: length.value, az: azimuth?.value ?? null };
  return line;
}

function styleOf({ hasCall, curve, bearing, distance }: Course): LineStyle {
  if (!hasCall) return "connector";
  // A curve is judged by its own elements alone; the status of its bearing and distance is not
  // looked at.
  if (curve) return computable(curve) ? "known" : "unknown-both";
  const unknown = [bearing, distance].map(({ status }) => status === "unknown");
  if (unknown[0] && unknown[1]) return "unknown-both";
  if (unknown[0]) return "unknown-bearing";
  if (unknown[1]) return "unknown-distance";
  return bearing.status === "approximate" || distance.status === "approximate" ? "approx" : "known";
}

const DERIVED = ["closure", "inferred", "estimate", "fallback"] as const;

/**
 * The order of `DERIVED` decides when the two sources differ: an azimuth from closure with a
 * fallback length gives "closure". Null means that neither value has a source listed there.
 */
const derivedOf = ({ azimuth, length }: Course) =>
  DERIVED.find((source) => azimuth?.source === source || length?.source === source) ?? null;

function labelsOf(course: Course): SolvedLine["labels"] {
  const { curve } = course;
  if (!course.hasCall) return { bearing: "", distance: "" };
  if (!computable(curve)) return { bearing: bearingLabel(course), distance: distanceLabel(course) };
  // `delta` is in radians: with radius 100 and delta π/2 the angle is 90° and the arc 157.08 feet.
  return {
    bearing: `Curve ${curve.direction === "right" ? "R" : "L"} Δ ${formatAngle((curve.delta * 180) / Math.PI)}`,
    distance: `R ${formatFeet(curve.radius)} · Arc ${formatFeet(curve.radius * curve.delta)}`,
  };
}

/** How a label marks a value that the deed doesn't give. A placeholder is never shown as a value. */
const SOURCE_TAG: Partial<Record<ValueSource, string>> = {
  closure: "(closure)",
  inferred: "(inferred)",
  estimate: "(est.)",
};

function bearingLabel({ bearing: { status, text, az, magnetic }, azimuth }: Course): string {
  if (status === "unknown") {
    // A fallback has no tag, so its value is passed over and the deed's own words, if any, are
    // shown instead.
    const tag = azimuth && SOURCE_TAG[azimuth.source];
    if (tag) return `? ≈ ${formatBearing(azimuth.value)} ${tag}`;
    return text ? `?° (${text})` : "?°";
  }
  if (az === null) return "?";
  // Shows the bearing as it was before the variation turned it, so that the label agrees with the
  // deed.
  const stated = magnetic === null ? formatBearing(az) : `${formatBearing(magnetic)} mag.`;
  return status === "approximate" ? `≈ ${stated}` : stated;
}

function distanceLabel({ distance: { status, ft, unit, value }, length }: Course): string {
  if (status === "unknown") {
    const tag = length && SOURCE_TAG[length.source];
    return tag ? `? ≈ ${formatFeet(length.value)} ${tag}` : "? ft";
  }
  if (ft === null) return "?";
  const inFeet = formatFeet(ft);
  // Feet and mixed units are shown in feet alone; 4 chains keeps its own figure, with 264 feet in
  // brackets.
  const named = unit && unit !== "ft" && unit !== "mixed" && typeof value === "number";
  const stated = named ? `${value} ${unit === "custom" ? unit : UNIT_LABEL[unit]} (${inFeet})` : inFeet;
  return status === "approximate" ? `≈ ${stated}` : stated;
}

/** The drawing's extent. Of a curve only the part that is drawn counts: a road's circle may be miles wide. */
export function computeBounds({
  points,
  lines,
  annotations,
}: Pick<SolvedDrawing, "points" | "lines" | "annotations">): DrawingBounds | null {
  let bounds: DrawingBounds | null = null;
  const include = (e: number, n: number) => {
    bounds = {
      minE: Math.min(bounds?.minE ?? e, e),
      minN: Math.min(bounds?.minN ?? n, n),
      maxE: Math.max(bounds?.maxE ?? e, e),
      maxN: Math.max(bounds?.maxN ?? n, n),
    };
  };
  for (const { e, n } of points) if (e !== null && n !== null) include(e, n);
  for (const { e, n } of annotations) include(e, n);
  for (const { a, b, arc, locus } of lines) {
    if (arc && a && b) for (const { e, n } of extremesOf(arc, a, b)) include(e, n);
    // Only the circle's centre counts, so a long call with no bearing doesn't blow up the extent.
    if (locus) include(locus.c.e, locus.c.n);
  }
  return bounds;
}

/** The easternmost, northernmost, westernmost and southernmost points of the circle that lie on the arc. */
function extremesOf({ c, r, direction }: SolvedArc, a: Position, b: Position): Position[] {
  // A right-hand curve runs clockwise, so swapping its ends lets one anticlockwise sweep serve
  // both directions.
  const [start, end] = direction === "right" ? [b, a] : [a, b]; // anticlockwise
  const angleOf = ({ e, n }: Position) => Math.atan2(n - c.n, e - c.e);
  const from = angleOf(start);
  const sweep = positive(angleOf(end) - from);
  // Quarters 0 to 3 are east, north, west and south. For an arc from 45° to 200° the sweep is
  // 155°: north (45° on) and west (135° on) are kept, south (225°) and east (315°) are not.
  return [0, 1, 2, 3]
    .filter((quarter) => positive((quarter * Math.PI) / 2 - from) <= sweep)
    .map((quarter) => ({ e: c.e + r * [1, 0, -1, 0][quarter]!, n: c.n + r * [0, 1, 0, -1][quarter]! }));
}

/**
 * `%` keeps the sign of a negative number, hence the two full turns added first: -π/2 becomes
 * 3π/2.
 */
const positive = (angle: number) => (angle + 4 * Math.PI) % (2 * Math.PI);
