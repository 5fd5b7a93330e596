/** A parcel's metes and bounds: the one outline that gives a deed its words, the map its shape and the drawing its calls. */
import { areaOf, type Corner, cornerAt, edgesAlong } from "./land";
import { acres, acresInWords, SQUARE_FEET } from "./numbers";
import { type Leg, type Manner, surveyed } from "./survey";
import { corner, course, parcel, say, type Words } from "./words";

export interface Bounds {
  /** What comes after "a certain lot or parcel of land". */
  where: string;
  manner: Manner;
  start: string;
  courses: Course[];
}

export interface Course {
  /** The corners it runs over, to the one where it ends. */
  to: string;
  /** What it runs by: "by said road". */
  by: string;
  /** The deed gives no bearing and no distance, only these words. */
  unmeasured?: string;
  /** A turn of the shore that the deed doesn't describe. */
  unnamed?: true;
}

/** "by said road", to one corner after the other: "A3 AB" */
export const runs = (to: string, by: string, more: Partial<Course> = {}): Course => ({ to, by, ...more });

const lastOf = ({ to }: Course) => to.split(" ").at(-1)!;

/** The corners round the parcel, from its beginning. */
export function outlineOf({ start, courses }: Bounds): Corner[] {
  return [start, ...courses.flatMap(({ to }) => to.split(" "))].slice(0, -1).map(cornerAt);
}

interface Measured {
  from: string;
  course: Course;
  leg: Leg;
}

function measured(bounds: Bounds): Measured[] {
  const legs = surveyed(outlineOf(bounds), bounds.manner);
  let [from, at] = [bounds.start, 0];
  return bounds.courses.map((run) => {
    const one = { from, course: run, leg: legs[at]! };
    [from, at] = [lastOf(run), at + run.to.split(" ").length];
    return one;
  });
}

/** "a certain lot or parcel of land …, beginning at …; thence …; containing …" */
export function description(line: string, bounds: Bounds, style: "old" | "plain" | "modern"): Words {
  const { where, start, courses, manner } = bounds;
  const lead = style === "modern" ? "A certain lot or parcel of land" : "a certain lot or parcel of land";
  const legs = measured(bounds).map(({ from, course: run, leg }, i): Words => {
    const words = run.unmeasured ?? `${leg.bearing} ${style === "old" ? "" : "a distance of "}${leg.distance}`;
    const along = [from, ...run.to.split(" ")].slice(0, -1).flatMap((at, k) => edgesAlong(at, run.to.split(" ")[k]!));
    const isLast = i === courses.length - 1;
    const end = isLast ? say` to the place of beginning` : run.unnamed ? [] : say` to ${corner(lastOf(run))}`;
    return say`thence ${course(words, along)}${run.by && ` ${run.by}`}${end}; `;
  });
  const area = areaOf(outlineOf(bounds));
  const size = style === "old" ? `${acresInWords(area)}, more or less` : `${acres(area, 2)} acres, more or less`;
  const needle = manner.needle
    ? ` The courses are by the needle, which pointed ${degreesWest(manner.needle)} in the year of the survey.`
    : "";
  return say`${parcel(lead, line)}, ${where}, bounded and described as follows, to wit: Beginning at ${corner(start)}; ${legs.flat()}containing ${size}.${needle}`;
}

function degreesWest(needle: number): string {
  const minutes = Math.round((needle % 1) * 60);
  return `${Math.floor(needle)} degrees${minutes ? ` ${minutes} minutes` : ""} West of true north`;
}

/** The same courses as a deed drawing, from its place of beginning. */
export function drawingOf(bounds: Bounds, meta: Record<string, unknown>): Record<string, unknown> {
  const { manner, courses } = bounds;
  const outline = outlineOf(bounds);
  const area = areaOf(outline);
  const middle = (axis: "e" | "n") =>
    Math.round(outline.reduce((sum, at) => sum + at[axis], 0) / outline.length - outline[0]![axis]);
  return {
    descdraw: "0.2",
    meta,
    units: "ft",
    variation: `${manner.needle} W`,
    start: "1",
    points: outline.map((at, i) => ({
      id: String(i + 1),
      ...(at.kind !== "Shore point" && { monument: { status: "found", type: at.kind, text: at.words } }),
    })),
    lines: measured(bounds).map(({ course: run, leg }, i) => ({
      id: `L${i + 1}`,
      from: String(i + 1),
      to: String(((i + 1) % outline.length) + 1),
      call: { text: `${leg.bearing} ${leg.distance}`, bearing: leg.bearing, distance: leg.distance },
      along: run.by,
    })),
    figures: [{ id: "parcel", name: meta.title, closed: true, lines: courses.map((_, i) => `L${i + 1}`) }],
    // In a small lot the words would cover the lot's own name.
    ...(area > SQUARE_FEET && { annotations: [{ text: acresInWords(area), at: { e: middle("e"), n: middle("n") } }] }),
  };
}
