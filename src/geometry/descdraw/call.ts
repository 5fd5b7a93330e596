/*
 * Turns the deed's loosely typed record of a line into a Call whose values are either read or
 * null. normalizeLine picks one of three paths: no call at all, a curve, or a straight course.
 * Parse results pass through the small normalizers, which never throw on unreadable text
 * themselves but report it to the shared findings under the line's id and carry on with null or
 * "unknown". Only straight courses leave here with a working azimuth and length; a curve's are
 * worked out later from its radius, central angle and chord bearing.
 */
import { isRecord, recordOf } from "../../base";
import { parseBearing } from "../deeds/call/bearing";
import { parseDistance } from "../deeds/call/distance";
import { parseAngle } from "../deeds/words/angle";
import { isGiven, plain, textOf } from "../given";
import type { Call, CourseBearing, CourseDistance, Curve } from "./course";
import type { BearingEstimate } from "./drawing-types";
import type { Findings } from "./findings";

/**
 * Spread into a new object wherever it is used, because normalizeBearing writes to the bearing it
 * builds and must not change this shared default.
 */
const NO_BEARING: CourseBearing = { status: "none", text: "", az: null, magnetic: null, hint: null, estimate: null };
const NO_DISTANCE: CourseDistance = { status: "none", text: "", ft: null, unit: null };

/** Reads what the deed says of a line. */
export function normalizeLine(line: Record<string, unknown>, id: string, unit: string, findings: Findings): Call {
  const call = isRecord(line.call) ? line.call : null;
  const base = { text: textOf(call?.text), hasCall: call !== null, azimuth: null, length: null };
  // A line without a call gets status "none", which raises no finding, whereas a call that lacks a
  // value gets "unknown" and a warning.
  if (!call) return { ...base, bearing: { ...NO_BEARING }, distance: NO_DISTANCE, curve: null };
  if (line.kind === "curve") {
    const curve = normalizeCurve(recordOf(call.curve), id, unit, findings);
    // A curve may do without a bearing, so its absence is not reported; lineVector can use the
    // chord bearing or the previous course's direction instead.
    const bearing = isGiven(call.bearing) ? normalizeBearing(call.bearing, id, findings) : { ...NO_BEARING };
    return { ...base, bearing, distance: NO_DISTANCE, curve };
  }
  return { ...base, ...normalizeStraight(call, id, unit, findings), curve: null };
}

function normalizeStraight(
  { bearing: b, distance: d }: Record<string, unknown>,
  id: string,
  unit: string,
  findings: Findings,
) {
  const bearing = isGiven(b) ? normalizeBearing(b, id, findings) : { ...NO_BEARING, status: "unknown" as const };
  if (!isGiven(b)) findings.warning(id, missing("bearing"));
  if (!isGiven(d)) findings.warning(id, missing("distance"));
  const distance = isGiven(d)
    ? normalizeDistance(d, id, unit, findings)
    : { ...NO_DISTANCE, status: "unknown" as const };

  // These run after the normalizers so that they can quote the text kept from a value that was
  // refused. An estimate silences them, since the course can then be drawn.
  if (bearing.status === "unknown" && !bearing.estimate) findings.info(id, unknown("Bearing", bearing.text));
  if (distance.status === "unknown" && !distance.estimate) findings.info(id, unknown("Distance", distance.text));
  // A distance of 0 becomes null and so counts as not stated, but an azimuth of 0 is due north and
  // must pass through as a value.
  return {
    bearing,
    distance,
    azimuth: workingValue(bearing.az, bearing.estimate?.az),
    length: workingValue(distance.ft || null, distance.estimate?.ft),
  };
}

const missing = (what: string) => `The call has no ${what}. Mark it {"status":"unknown"} if the deed gives none.`;

const unknown = (what: string, text: string) => `${what} unknown${text && ` ("${text}")`}.`;

/**
 * What the deed states wins over an estimate, and the source is kept with the value. Null means
 * neither exists, which is what closure looks for when it counts unknowns.
 */
function workingValue(stated: number | null, estimated: number | undefined): Call["azimuth"] {
  if (stated !== null) return { value: stated, source: "deed" };
  return estimated === undefined ? null : { value: estimated, source: "estimate" };
}

function normalizeDistance(given: unknown, id: string, unit: string, findings: Findings): CourseDistance {
  const distance = parseDistance(plain(given), unit);
  if (distance.ok) return distance;
  findings.error(id, distance.error ?? "");
  // The unreadable wording is kept so that the finding on the unknown distance can quote it.
  return { ...NO_DISTANCE, status: "unknown", text: distance.text };
}

function normalizeBearing(given: unknown, id: string, findings: Findings): CourseBearing {
  // A bare number is no bearing's text, though it could be meant as an azimuth: it is refused, not guessed at.
  const record = typeof given === "object" ? recordOf(given) : { text: textOf(given) };
  const text = textOf(record.text);
  // Starts out as unknown with a null azimuth, so each failing branch below can report and fall
  // through; only a fully read bearing changes the status.
  const bearing: CourseBearing = { ...NO_BEARING, status: "unknown", text };
  if (record.status === "unknown") {
    // The words of an unknown bearing may still give a direction, such as "westerly" for 270. It
    // goes to the hint and not to az, so closure never takes it for a stated bearing.
    bearing.hint = (text ? parseBearing(text)?.az : null) ?? null;
    bearing.estimate = isGiven(record.estimate) ? bearingEstimate(record.estimate, id, findings) : null;
    return bearing;
  }
  const read = parseBearing(plain(record));
  if (!read) findings.error(id, "The bearing has no value.");
  else if (read.error !== undefined) findings.error(id, `${read.error.charAt(0).toUpperCase()}${read.error.slice(1)}.`);
  else if (read.general) {
    findings.warning(
      id,
      `The bearing "${text}" is only a general direction; it is treated as unknown with a direction hint.`,
    );
    bearing.hint = read.az;
  } else {
    bearing.az = read.az;
    // Any status other than "approximate" counts as known once the words have been read.
    bearing.status = record.status === "approximate" ? "approximate" : "known";
  }
  return bearing;
}

function bearingEstimate(given: unknown, id: string, findings: Findings): BearingEstimate | null {
  const az = statedAzimuth(given);
  if (az === null) {
    findings.error(id, "Could not read the bearing estimate.");
    return null;
  }
  const { method, note } = recordOf(given);
  // An estimate without a method is filed under "other".
  return { az, method: textOf(method) || "other", note: textOf(note) };
}

/** An azimuth given as one, or as a bearing's words; a general direction isn't enough. */
function statedAzimuth(given: unknown): number | null {
  const read = parseBearing(plain(given));
  // Compared with undefined and not tested for truth, because 0 is due north.
  return read?.az === undefined || read.general ? null : read.az;
}

function normalizeCurve(given: Record<string, unknown>, id: string, unit: string, findings: Findings): Curve {
  const { direction } = given;
  // The match is exact, so "Left" is warned about and drawn to the right.
  if (direction !== "left" && direction !== "right")
    findings.warning(id, 'Curve direction should be "left" or "right"; assuming right.');

  const radius = lengthGiven(given.radius, unit);
  if (!radius) findings.warning(id, "Curve radius is missing or unreadable.");

  const delta = centralAngle(given, radius, id, unit, findings);
  // Reported only when there is a radius, since without one an arc or chord could give no angle
  // anyway and the radius has had its own warning.
  if (radius && delta === null) findings.warning(id, "Curve needs an arc length, delta or chord.");

  const chordBearing = isGiven(given.chord_bearing) ? statedAzimuth(given.chord_bearing) : null;
  // A chord bearing is optional: leaving it out is silent, and only one that is given but can't be
  // read is an error.
  if (isGiven(given.chord_bearing) && chordBearing === null) findings.error(id, "Could not read the chord bearing.");

  return { direction: direction === "left" ? "left" : "right", radius, delta, chordBearing };
}

function lengthGiven(given: unknown, unit: string): number | null {
  const { ok, ft } = parseDistance(plain(given), unit);
  // Zero is treated like an unreadable length, which spares the callers a division by a zero
  // radius.
  return ok && ft ? ft : null;
}

/** In radians, from the first element given and from no other: two that disagree are never mixed. */
function centralAngle(
  { delta, arc, chord }: Record<string, unknown>,
  radius: number | null,
  id: string,
  unit: string,
  findings: Findings,
): number | null {
  // Once a delta is given, an unreadable one ends in null even if an arc or chord is there too.
  if (isGiven(delta)) {
    const angle = parseAngle(textOf(isRecord(delta) ? delta.text : delta));
    if (angle?.deg !== undefined) return (angle.deg / 180) * Math.PI;
    findings.error(id, "Could not read the curve delta.");
    return null;
  }
  // An arc that is given but unreadable likewise doesn't fall back to the chord.
  const length = lengthGiven(isGiven(arc) ? arc : chord, unit);
  if (!radius || !length) return null;
  // An arc of 60 on a radius of 25 turns through 2.4 radians.
  if (isGiven(arc)) return length / radius;
  // A chord of 100 on a radius of 50 gives 2·asin(1), a half circle. A chord longer than the
  // diameter has no arcsine, hence null. The result never exceeds a half circle, so a longer arc
  // has to be given by its delta or arc length.
  return length <= 2 * radius ? 2 * Math.asin(length / 2 / radius) : null;
}
