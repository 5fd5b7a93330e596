import { CorvaneUnits, formatVariation } from "../../../geometry";
import type { SolvedDrawing, SolvedLine } from "../../../geometry/types";
import { fmt } from "../../format";

/** Where a working value came from, in words. */
const sourceLabel = (source: string): string => SOURCES.get(source) ?? source;

const SOURCES = new Map([
  ["closure", "computed from closure"],
  ["inferred", "inferred (indefinite)"],
  ["fallback", "placeholder"],
]);

/** What the deed leaves open about a call; empty when nothing is. */
export function ambiguityText(line: SolvedLine): string {
  const { style, bearing, distance } = line;
  if (style === "connector") return "No metes and bounds: drawn straight between its two points.";
  if (style === "approx")
    return 'The deed hedges this value ("about", "more or less"). Treat the drawn position as approximate.';
  if (style === "unknown-distance")
    return `The deed gives no distance for this course.${tail(distance?.source, "length", length(line))}`;
  if (style === "unknown-bearing") {
    const arc =
      bearing?.source === "closure"
        ? ""
        : " The dashed arc shows every place the corner could be at the stated distance.";
    return `The deed gives no bearing for this course.${tail(bearing?.source, "direction", direction(line))}${arc}`;
  }
  if (style === "unknown-both") return `The deed gives neither a bearing nor a distance.${ending(line)}`;
  return "";
}

const direction = ({ bearing }: SolvedLine) => written(bearing?.working, CorvaneUnits.bearing);
const length = ({ distance }: SolvedLine) => written(distance?.working, CorvaneUnits.dist);

function tail(source: string | null | undefined, thing: string, value: string): string {
  if (source === "closure") return ` Closure gives ${value}.`;
  if (source === "estimate") return ` Working value ${value} (estimate).`;
  if (source === "fallback") return ` Drawn with a placeholder ${thing}, so every corner after it is provisional.`;
  return "";
}

function ending(line: SolvedLine): string {
  const values = `${direction(line)}, ${length(line)}`;
  if (line.derived === "closure") return ` Closure gives ${values}.`;
  if (line.derived === "inferred")
    return (
      ` Inferred as an indefinite line, ${values}: the ${line.inferredOf} calls like it` +
      " share equally the gap the stated calls leave."
    );
  if (line.derived === "fallback") return " Drawn with placeholder values; corners after it are provisional.";
  return "";
}

const written = (value: number | null | undefined, format: (value: number) => string) =>
  typeof value === "number" ? format(value) : "–";

/** The bearing as the deed gives it, and as it is drawn. */
export function bearingText({ bearing }: SolvedLine, variation: SolvedDrawing["variation"]): string {
  if (!bearing) return "";
  if (!isStated(bearing.status)) return notStated(bearing.text);
  const drawn = written(bearing.az, CorvaneUnits.bearing);
  if (typeof bearing.magnetic !== "number") return about(bearing.status) + drawn;
  const apart = apartText(variation?.trueNorth ?? 0);
  const turn = `variation ${variation?.text ?? "–"}${apart && `, true north ${apart} of the map's own`}`;
  return `${about(bearing.status)}${CorvaneUnits.bearing(bearing.magnetic)} magnetic, drawn ${drawn} (${turn})`;
}

export function distanceText({ distance }: SolvedLine): string {
  if (!distance) return "";
  const { status, text, unit, value, ft } = distance;
  if (!isStated(status)) return notStated(text);
  // A distance in several units has no one value to show.
  const own = unit && unit !== "ft" && typeof value === "number" ? `${value} ${unit} = ` : "";
  return about(status) + own + written(ft, CorvaneUnits.dist);
}

const isStated = (status: string) => status === "known" || status === "approximate";
const notStated = (text?: string) => (text ? `Not stated ("${text}")` : "Not stated");
const about = (status: string) => (status === "approximate" ? "≈ " : "");

/** The value a line was drawn with, where that isn't the deed's. */
export function workingText(
  value: { working?: number | null; source?: string | null } | undefined,
  format: (value: number) => string,
): string {
  if (!value?.source || value.source === "deed") return "";
  return `${written(value.working, format)} (${sourceLabel(value.source)})`;
}

/** The instrument that a drawing was made from, as far as its file says. */
export const instrumentOf = ({ meta }: SolvedDrawing) => (meta.source ?? {}) as Record<string, unknown>;

type Figure = SolvedDrawing["figures"][number];

const UNREMARKABLE = ["complete", "not solvable by closure"];

/** How a figure closes, what it encloses, and what is uncertain of it. */
export function figureText({ closed, solved, note, alternate, provisional, area, noArea, misclosure }: Figure): string {
  const parts = [
    solved && !UNREMARKABLE.includes(solved) && sentence(solved),
    misclosure &&
      !isOwnDoing(solved, misclosure.ft) &&
      `Misclosure ${CorvaneUnits.dist(misclosure.ft)}${precisionText(misclosure.precision)}.`,
    area && `Area ${CorvaneUnits.area(area.sqft)}.`,
    noArea && `No area: ${noArea}.`,
    alternate &&
      `A second closure solution exists: ${alternate.lineA} = ${CorvaneUnits.dist(alternate.distance)}` +
        ` with ${alternate.lineB} at ${CorvaneUnits.bearing(alternate.bearing)}.`,
    provisional && "Includes provisional positions.",
    note && `Closure not computed: ${note}.`,
  ].filter(Boolean);
  return parts.join(" ") || (closed ? "Closed figure." : "Open figure.");
}

/** What was worked out so that the lot closes can't show how well it does. */
const isOwnDoing = (solved: string | null, misclosure: number) =>
  !!solved && solved !== "complete" && misclosure < 0.005;

const precisionText = (precision: number | null | undefined) => (precision ? ` (1:${fmt(precision, 0)})` : "");

/** A north that lies so many degrees clockwise of another, in words; empty where nobody could draw the difference. */
export const apartText = (degrees: number): string => {
  const minutes = Math.round(degrees * 60);
  return minutes ? formatVariation(minutes / 60) : "";
};

/** A phrase as a sentence of its own. */
export const sentence = (phrase: string) => `${phrase.charAt(0).toUpperCase()}${phrase.slice(1)}.`;
