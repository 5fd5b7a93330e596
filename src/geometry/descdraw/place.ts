import { type Corner, type Course, exitAzimuth, lengthOf, lineVector, plus, type Working } from "./course";
import type { Findings } from "./findings";

/** A course that misses its placed end by more than this many feet carries the gap. */
const TOLERANCE = 0.05;

/** Walks the courses out from the known corners. Where the description breaks off, a placeholder goes on in the likeliest direction. */
export function placePoints(courses: readonly Course[], findings: Findings): void {
  const walk = startWalk(courses);
  walk.propagate();
  const usualLength = medianLength(courses);
  for (let course = walk.brokenOff(); course; course = walk.brokenOff()) {
    course.azimuth ??= fallback(course.bearing.hint ?? headingBefore(course) ?? 0);
    course.length ??= fallback(usualLength);
    walk.resume(course);
  }
  for (const course of courses)
    if (!isPlaced(course)) findings.warning(course.id, "Line could not be placed: neither end has a known position.");
}

/**
 * Passes over the courses in the file's order, again and again until nothing changes: where two ways lead to a corner,
 * that order decides which course places it and which one shows the gap. Only courses with something new to go by are
 * looked at, since a description listed backwards takes as many passes as it has calls.
 */
function startWalk(courses: readonly Course[]) {
  const due = new Uint8Array(courses.length).fill(1);
  const broken = new Uint8Array(courses.length);
  const indexOf = new Map(courses.map((course, i) => [course, i]));
  const meeting = new Map<Corner, number[]>(
    courses.flatMap(({ from, to }) => [from, to].map((corner) => [corner, []])),
  );
  courses.forEach(({ from, to }, i) => {
    meeting.get(from)!.push(i);
    meeting.get(to)!.push(i);
  });

  function propagate(): void {
    for (let i = due.indexOf(1); i >= 0; i = nextDue(i)) {
      due[i] = 0;
      const course = courses[i]!;
      const { azimuth } = course;
      const placed = placeOpenEnd(course);
      if (placed) for (const other of meeting.get(placed)!) due[other] = 1;
      if (!azimuth && course.azimuth) wakeCurveAfter(i);
      broken[i] = Number(course.hasCall && !course.curve && course.from.at !== null && !course.to.at);
    }
  }

  function nextDue(i: number): number {
    const inThisPass = due.indexOf(1, i + 1);
    return inThisPass >= 0 ? inThisPass : due.indexOf(1);
  }

  /** A waiting curve may take its tangent from the course before it. */
  function wakeCurveAfter(i: number): void {
    const next = courses[i + 1];
    if (next?.curve && !isPlaced(next)) due[i + 1] = 1;
  }

  return {
    propagate,
    /** The first call that starts at a known corner and can't go on. */
    brokenOff: (): Course | undefined => courses[broken.indexOf(1)],
    resume(course: Course): void {
      const i = indexOf.get(course)!;
      due[i] = 1;
      wakeCurveAfter(i);
      propagate();
    },
  };
}

const isPlaced = ({ from, to }: Course) => from.at !== null && to.at !== null;

/** Places the one end of a course that has no place yet, and answers it. */
function placeOpenEnd(course: Course): Corner | null {
  const { from, to } = course;
  const vector = lineVector(course);
  if (!vector) return null;
  if (from.at && to.at) {
    const gap = lengthOf(plus(plus(from.at, vector), to.at, -1));
    if (gap > TOLERANCE) course.closeGap = gap;
    return null;
  }
  const [known, open] = from.at ? [from, to] : [to, from];
  if (!known.at) return null;
  open.at = plus(known.at, vector, known === from ? 1 : -1);
  open.status = "computed";
  open.provisional = known.provisional || course.azimuth?.source === "fallback" || course.length?.source === "fallback";
  return open;
}

const fallback = (value: number): Working => ({ value, source: "fallback" });

/** The direction of the nearest course before this one that has any. */
function headingBefore({ previous }: Course): number | null {
  let course = previous;
  while (course && !course.azimuth) course = course.previous;
  return exitAzimuth(course);
}

function medianLength(courses: readonly Course[]): number {
  const stated = courses.flatMap(({ length }) => (length?.source === "deed" ? [length.value] : []));
  return stated.sort((a, b) => a - b)[Math.floor(stated.length / 2)] ?? 100;
}
