import { areaOf, DescDraw } from "../../../geometry";
import { type Call, isStated } from "./call";
import { travPoints } from "./points";
import { closes } from "./way-there";

const ACRE = 43_560;

/**
 * "150 acres …, running N. 45 E. 38.73 to a hickory": old surveyors left out "chains", and the acres show it. Tells why such a lot isn't
 * drawn in the unit that bare figures are in.
 */
export function otherUnit(calls: readonly Call[], text: string): string | null {
  if (!calls.every((call) => isStated(call) && call.bare) || !closes(calls, 20)) return null;
  const area = areaOf(travPoints([0, 0], calls, false).points.map(({ at }) => at));
  const told = DescDraw.acresIn(text);
  const times = (acres: number) => Math.max((acres * ACRE) / area!, area! / (acres * ACRE));
  return area && told.length && told.every((acres) => times(acres) > 50)
    ? `gives its length without a unit, and as it is read the lot never has ${told[0]} acres. Write the unit behind each length, e.g. "38.73 chains"`
    : null;
}
