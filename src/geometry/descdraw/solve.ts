import { isRecord, listOf, recordOf } from "../../base";
import { formatVariation, norm360 } from "../deeds/measures/bearing-label";
import { withDrawingUnits } from "../deeds/measures/settings";
import type { LabelFormat } from "../deeds/measures/types";
import { parseVariation } from "../deeds/words/angle";
import { isGiven, plain, textOf } from "../given";
import { chainFigure, solveClosure } from "./closure";
import type { Corner, Course } from "./course";
import { computeBounds, describeLine } from "./describe";
import type { SolvedDrawing, SolvedPoint, SolveOptions } from "./drawing-types";
import { type Findings, takeFindings } from "./findings";
import { summarizeFigure } from "./measure";
import { placePoints } from "./place";
import { readAnnotations, readFigure, readLines, readPoints, readUnit, readVersion, VERSION } from "./read";

/** Draws a deed's description. Whatever is wrong with it becomes a finding, and the rest is drawn. */
export function solve(doc: unknown, opts?: SolveOptions | null): SolvedDrawing {
  const { variation, trueNorth = 0, foot, format } = recordOf(opts) as SolveOptions;
  const units = { foot, format: isRecord(format) ? (format as LabelFormat) : null };
  return withDrawingUnits(units, () => solveDrawing(doc, variation, trueNorth));
}

function solveDrawing(doc: unknown, layerVariation: unknown, trueNorth: number): SolvedDrawing {
  const findings = takeFindings();
  if (!isRecord(doc)) {
    findings.error(null, "The file is not a JSON object.");
    return finished({ meta: {}, points: [], lines: [], figures: [], annotations: [] }, findings);
  }
  readVersion(doc, findings);
  const unit = readUnit(doc, findings);
  const corners = readPoints(doc, findings);
  const byId = readLines(doc, corners, unit, findings);
  const courses = [...byId.values()];

  const variation = variationOf(layerVariation, doc.variation, findings);
  if (variation?.deg) {
    if (trueNorth) variation.trueNorth = trueNorth;
    for (const course of courses) turnBearings(course, variation.deg + trueNorth);
  }

  const figures = listOf(doc.figures).flatMap((entry) => {
    const figure = readFigure(entry, findings);
    if (figure) chainFigure(figure, byId, findings);
    return figure ?? [];
  });
  for (const figure of figures) for (const { course } of figure.steps) course.lots.push(figure);
  for (const figure of figures)
    if (figure.closed && figure.chained && figure.steps.length) solveClosure(figure, findings);
  placePoints(courses, findings);

  return finished(
    {
      meta: recordOf(doc.meta),
      lines: courses.map(describeLine),
      points: [...corners.values()].map((corner) => describePoint(corner, findings)),
      figures: figures.map(summarizeFigure),
      annotations: readAnnotations(doc),
      ...(variation && { variation }),
    },
    findings,
  );
}

function finished(
  drawing: Omit<SolvedDrawing, "version" | "issues" | "bounds" | "ok">,
  { issues }: Findings,
): SolvedDrawing {
  const ok = issues.every(({ level }) => level !== "error");
  return { version: VERSION, ...drawing, issues, bounds: computeBounds(drawing), ok };
}

function variationOf(layers: unknown, drawings: unknown, findings: Findings): SolvedDrawing["variation"] {
  const isSet = (value: unknown) => isGiven(value) && value !== "";
  const given = isSet(layers) ? layers : drawings;
  if (!isSet(given)) return undefined;
  const read = parseVariation(plain(given));
  if (read?.deg === undefined) {
    findings.error(null, `Magnetic declination: ${read?.error ?? `could not read "${textOf(given)}"`}.`);
    return undefined;
  }
  return { deg: read.deg, text: formatVariation(read.deg), from: isSet(layers) ? "layer" : "drawing" };
}

/** Turns every compass bearing of a call by so many degrees east, each once. */
function turnBearings({ bearing, curve, azimuth }: Course, deg: number): void {
  const turned = (az: number | null) => (az === null ? null : norm360(az + deg));
  bearing.magnetic = bearing.az;
  bearing.az = turned(bearing.az);
  bearing.hint = turned(bearing.hint);
  if (bearing.estimate) bearing.estimate.az = norm360(bearing.estimate.az + deg);
  if (curve) curve.chordBearing = turned(curve.chordBearing);
  if (azimuth) azimuth.value = norm360(azimuth.value + deg);
}

function describePoint({ at, ...corner }: Corner, findings: Findings): SolvedPoint {
  if (!at) findings.warning(corner.id, "Point could not be placed: no line reaches it from a known position.");
  return { ...corner, e: at?.e ?? null, n: at?.n ?? null };
}
