import { givesBearing } from "../page/openings";
import { anyOf, expression } from "../words/phrases";
import { STREETS } from "../words/vocabulary";

/** "Along the river | as it winds", "… with | the meanders of the creek" */
export const winds = (call: string): boolean => WINDING.test(call);
const WINDING = expression(
  anyOf("as it|he winds|runs|turns|bends|meanders, as the|said * winds|runs|turns|bends|meanders, meander*, winding*"),
);

/** "By the brook", "down the centre of said run", but not "along River Road", "by land of Brook" or "by Howe to the brook" */
export const followsWater = (call: string): boolean => WATER.test(call);
const WATER = new RegExp(
  String.raw`${anyOf("by, along, with, on, up, down, binding, following")}(?:[ ,]+(?!(?:lands?|to)\b)[\w-]+){0,5}?[ -]+${anyOf(
    "river, brook, creek, stream, branch, run, bayou, slough, lake, pond, bay, cove, harbor, sea, ocean, shore, shoreline, water*",
  )}(?!(?: \w+)? ${anyOf(...STREETS, "rd, st")})`,
  "i",
);

const BEARING = String.raw`(?=(?:(?:due\s+)?(?:north|south|east|west)|[nsew](?![a-z]))\W*\d)`;
const TIES = [
  // "By the river to a pipe, the tie line being | N 1 E 102 feet and N 5 E 90 feet"
  new RegExp(
    `^(?!beg|com|start).*?${anyOf("tie|traverse|meander line(s)|course(s), tied by, traverse of, meanders of which|thereof|being|are")}.*?${BEARING}(?<courses>.+)`,
    "i",
  ),
  // "… to a pipe, said pipe being | N 1 E 102 feet | from the last mentioned pipe"
  new RegExp(
    String.raw`${anyOf("being, is, lies, lying, bears, bearing")}\s+${BEARING}(?<courses>.{5,80}?),?\s+${anyOf("from the|said last mentioned|named|described")}`,
    "i",
  ),
];

/** The straight courses that tell where a side ends that follows a water or the like: they are drawn for it. */
export function tieOf(call: string): { courses: string; at: number } | null {
  const tie = TIES.map((one) => one.exec(call)).find((found) => found);
  if (!tie) return null; // most calls
  const courses = tie.groups!.courses!;
  const at = call.indexOf(courses, tie.index);
  return givesBearing(call.slice(0, at)) ? null : { courses, at };
}
