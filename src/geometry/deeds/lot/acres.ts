import { areaOf } from "../../outline";
import type { Call } from "../call/call";
import { acresIn } from "../words/items";
import { walked } from "./ground";
import { closes } from "./way-there";

const ACRE = 43_560;

/**
 * "150 acres …, running N. 45 E. 38.73 to a hickory": old surveyors left out "chains", and the acres show it. Tells why such a lot isn't
 * drawn in the unit that bare figures are in, nor one whose decimals are minutes.
 */
export function otherUnit(calls: readonly Call[], text: string): string | null {
  if (tellsMinutes(text)) return MINUTES;
  if (!closes(calls, 20) || !calls.every(({ bare }) => bare)) return null;
  const area = areaOf(walked([0, 0], calls));
  const told = acresIn(text);
  const times = (acres: number) => Math.max((acres * ACRE) / area!, area! / (acres * ACRE));
  return area && told.length && told.every((acres) => times(acres) > 50)
    ? `gives its length without a unit, and as it is read the lot never has ${told[0]} acres. Write the unit behind each length, e.g. "38.73 chains"`
    : null;
}

/** "N 43.30 E …; S 46.15 E …": old field notes wrote 43° 30' so, by needles read to a quarter of a degree. Decimals would be .25, .50 and .75. */
function tellsMinutes(text: string): boolean {
  const decimals = [...text.matchAll(DECIMALS)].map(([, figures]) => figures!).filter((figures) => figures !== "00");
  return decimals.length > 2 && decimals.every((figures) => /^(?:15|30|45)$/.test(figures));
}
const DECIMALS = /\b(?:N|S|North|South)\.?\s*\d\d?\.(\d+)\.?\s*(?:E|W|East|West)\b/gi;
const MINUTES =
  "and the calls behind it give decimals that can be minutes. Write each with its signs, e.g. N 43° 30' E or N 43.30° E";
