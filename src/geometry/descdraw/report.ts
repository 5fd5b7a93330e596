import { counted, decimals, grouped } from "../../base";
import { formatFeet } from "../deeds/call/distance";
import { formatBearing } from "../deeds/measures/bearing-label";
import { textOf } from "../given";
import type { DrawingIssue, SolvedDrawing, SolvedFigure, SolvedLine } from "./drawing-types";
import { VERSION } from "./read";

/** A solved drawing in plain text, for a person or a log. `name` is the file's. */
export function report(drawing: SolvedDrawing, name = "drawing"): string {
  const { meta, points, lines, figures, issues } = drawing;
  const title = textOf(meta.title);
  const placed = (status: string) => points.filter((point) => point.status === status).length;
  const provisional = points.filter((point) => point.provisional).length;
  return [
    `${name} - descdraw ${VERSION}${title && ` - "${title}"`}`,
    `Points ${points.length} (${placed("fixed")} fixed, ${placed("computed")} computed, ${provisional} provisional, ${placed("unresolved")} unresolved) · Lines ${lines.length}`,
    ...figures.map(figureText),
    ...lines.filter(({ derived }) => derived === "closure").map(closureText),
    [countOf(issues, "error"), countOf(issues, "warning")].join(", "),
    ...issues.map(({ level, ref, message }) => `  ${level}${ref === null ? "" : ` ${textOf(ref)}`}: ${message}`),
  ].join("\n");
}

function figureText({ id, name, closed, solved, misclosure, area, noArea, provisional }: SolvedFigure): string {
  let text = `Figure ${textOf(id)} "${name}" ${closed ? "closed" : "open"}`;
  if (solved && solved !== "complete") text += `: ${solved}`;
  if (misclosure) {
    text += `. Misclosure ${decimals(misclosure.ft, 2)} ft`;
    if (misclosure.precision !== null) text += ` (1:${grouped(misclosure.precision)})`;
  }
  if (area) text += `. Area ${grouped(area.sqft)} sq ft (${decimals(area.acres, 3)} ac)`;
  if (noArea) text += `. No area: ${noArea}`;
  return provisional ? `${text} [provisional]` : text;
}

// With options, even empty ones, these texts are the built-in ones, whatever solve may be under way.
function closureText({ id, bearing, distance, residual = 0 }: SolvedLine): string {
  const text = `  ${id} solved by closure: ${formatBearing(bearing.working, {})}, ${formatFeet(distance.working, {})}`;
  return residual > 0.005 ? `${text} (residual ${decimals(residual, 2)} ft)` : text;
}

function countOf(issues: readonly DrawingIssue[], level: DrawingIssue["level"]): string {
  const count = issues.filter((issue) => issue.level === level).length;
  return counted(count, level);
}
