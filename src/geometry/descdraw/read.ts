import { isRecord, listOf, recordOf } from "../../base";
import { canonicalUnit } from "../deeds/measures/length-units";
import { idOf, isGiven, textOf } from "../given";
import { isNum } from "../read-number";
import { normalizeLine } from "./call";
import type { Corner, Course, Figure } from "./course";
import type { SolvedAnnotation } from "./drawing-types";
import type { Findings } from "./findings";

/** The version of the format that this reader knows. */
export const VERSION = "0.2";

export function readVersion({ descdraw }: Record<string, unknown>, findings: Findings): void {
  if (!descdraw) findings.error(null, 'Missing "descdraw" version field.');
  else if (textOf(descdraw).split(".")[0] !== VERSION.split(".")[0])
    findings.warning(null, `Written for descdraw ${textOf(descdraw)}; this reader supports ${VERSION}.`);
}

export function readUnit({ units }: Record<string, unknown>, findings: Findings): string {
  const unit = isGiven(units) ? textOf(units) : "ft";
  if (!canonicalUnit(unit)) findings.error(null, `Unknown default unit "${unit}".`);
  return unit;
}

export function readPoints(doc: Record<string, unknown>, findings: Findings): Map<string, Corner> {
  const corners = new Map<string, Corner>();
  for (const entry of listOf(doc.points)) {
    const given = recordOf(entry);
    const id = idOf(given.id);
    if (id === null) findings.error(null, "A point has no id.");
    else if (corners.has(id)) findings.error(given.id, `Duplicate point id "${id}".`);
    else corners.set(id, readPoint(given, id, findings));
  }
  if (!corners.size) findings.error(null, "The drawing has no points.");
  markStart(doc.start, corners, findings);
  return corners;
}

function readPoint(given: Record<string, unknown>, id: string, findings: Findings): Corner {
  const { e, n } = recordOf(given.coords);
  const at = isNum(e) && isNum(n) ? { e: Number(e), n: Number(n) } : null;
  if (!at && isGiven(given.coords)) findings.error(id, 'Point coords need numeric "e" and "n".');
  return {
    id,
    label: textOf(given.label) || id,
    at,
    fixed: at !== null,
    provisional: false,
    status: at ? "fixed" : "unresolved",
    isStart: false,
    monument: isRecord(given.monument) ? given.monument : null,
    notes: textOf(given.notes),
    refs: listOf(given.refs) as string[],
  };
}

function markStart(given: unknown, corners: Map<string, Corner>, findings: Findings): void {
  const named = corners.get(textOf(given));
  if (!named && isGiven(given) && given !== "") findings.error(null, `Start point "${textOf(given)}" does not exist.`);
  const start = named ?? corners.values().next().value;
  if (!start) return;
  start.isStart = true;
  start.at ??= { e: 0, n: 0 };
  start.fixed = true;
  start.status = "fixed";
}

export function readLines(
  doc: Record<string, unknown>,
  corners: Map<string, Corner>,
  unit: string,
  findings: Findings,
): Map<string, Course> {
  const courses = new Map<string, Course>();
  const met = new Set<string>();
  let previous: Course | null = null;
  for (const entry of listOf(doc.lines)) {
    const given = recordOf(entry);
    const id = idOf(given.id);
    if (id === null) findings.error(null, "A line has no id.");
    else if (met.has(id)) findings.error(given.id, `Duplicate line id "${id}".`);
    else {
      met.add(id);
      const course = readLine(given, id, corners, unit, findings);
      if (!course) continue;
      course.previous = previous;
      previous = course;
      courses.set(id, course);
    }
  }
  if (!courses.size) findings.warning(null, "The drawing has no lines.");
  return courses;
}

function readLine(
  given: Record<string, unknown>,
  id: string,
  corners: Map<string, Corner>,
  unit: string,
  findings: Findings,
): Course | null {
  const call = normalizeLine(given, id, unit, findings);
  const from = corners.get(textOf(given.from));
  const to = corners.get(textOf(given.to));
  if (!from) findings.error(id, `Line starts at unknown point "${textOf(given.from)}".`);
  if (!to) findings.error(id, `Line ends at unknown point "${textOf(given.to)}".`);
  if (!from || !to) return null;
  if (from === to) findings.warning(id, "Line starts and ends at the same point.");
  return {
    ...call,
    id,
    kind: given.kind === "curve" ? "curve" : "straight",
    from,
    to,
    adjoiner: textOf(given.adjoiner),
    along: textOf(given.along),
    notes: textOf(given.notes),
    refs: listOf(given.refs) as string[],
    previous: null,
    lots: [],
  };
}

/** A figure as the file lists it, its lines not put head to tail yet. */
export function readFigure(entry: unknown, findings: Findings): Figure | null {
  const { id, name, closed, lines } = recordOf(entry);
  if (!id || !Array.isArray(lines)) {
    findings.error(id, "A figure needs an id and a list of lines.");
    return null;
  }
  return {
    id: id as Figure["id"],
    name: textOf(name) || textOf(id),
    closed: closed !== false,
    lines: lines.map(textOf),
    chained: false,
    solved: null,
    note: null,
    alternate: null,
    unknowns: 0,
    steps: [],
  };
}

export function readAnnotations(doc: Record<string, unknown>): SolvedAnnotation[] {
  return listOf(doc.annotations).flatMap((entry) => {
    const { id, text, at, rotation } = recordOf(entry);
    const { e, n } = recordOf(at);
    if (!textOf(text) || !isNum(e) || !isNum(n)) return [];
    const turn = isNum(rotation) ? Number(rotation) : 0;
    return [{ id: textOf(id), text: textOf(text), e: Number(e), n: Number(n), rotation: turn }];
  });
}
