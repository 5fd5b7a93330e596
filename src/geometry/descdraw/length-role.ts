/**
 * What a length measures: the call, the call in all, where something stands ("3 feet from the wall"), or how wide or long
 * something else is ("the 20 foot road", "a 5/8 inch pin").
 */
export type Measured = "call" | "total" | "place" | "thing";

/** What a length measures, by the words around it. */
export function measuredBy(before: string, after: string): Measured {
  if (SIZE_BEFORE.test(before) || SIZE_BEHIND.test(after)) return "thing";
  if (TOTAL_BEFORE.test(before) || TOTAL_BEHIND.test(after)) return "total";
  return PLACE_BEFORE.test(before) || PLACE_BEHIND.test(after) ? "place" : "call";
}

const SIZE_BEFORE =
  /\b(?:radius|arc|curve|width|diameter|height|depth|elevation)(?:\s+(?:length|distance))?(?:\s+(?:of|is|being))?[\s:=]*$|\b(?:acres?[\s,]+(?:and|&)|roods?[\s,]+(?:and|&)?)\s*$/i;
const SIZE_BEHIND =
  /^[\s,]*(?:wide|high|tall|thick|deep|square|each|in\s+(?:width|diameter|height|depth|thickness)|radius|right.of.way|r\.?o\.?w|r\/w)\b/i;
const TOTAL_BEFORE =
  /\b(?:in all|altogether|total|(?:total|whole|entire)\s+(?:distance|length))(?:\s+(?:of|being))?[\s,:]*$/i;
const TOTAL_BEHIND = /^[\s,]*(?:in (?:all|total)|altogether)\b/i;
const PLACE_BEFORE = /\bat(?:\s+a\s+distance\s+of)?\s*$/i;
const PLACE_BEHIND =
  /^[\s,]*(?:distant\b\s*)?(?:(?:north|south|east|west)\w*\s+)?(?:from|of|below|above|inside|outside|distant)\b/i;

const GOES_ON =
  "to|by|along|from|in|on|at|over|through|until|till|til|unto|being|which|that|where|crossing|passing|of|and|or|more|less|" +
  "with|thence|then|as|is|it|up|down|across|around|near|parallel|following|running|again|said|the|a|an|land|lands|other|" +
  "another|now|for|plus|due|distant|further|farther|continuing|" +
  "square|wide|long|high|deep|thick|tall|(?:north|south|east|west)\\w*|[nsew]";
const NAMES_THING = new RegExp(String.raw`^\s*-?\s*(?!(?:${GOES_ON})\b)[a-z]{2}`, "i");

/** "Foot road", "a 20 feet passage", "Ten Rod Road": a thing's name follows where "feet to …" or "feet, …" would. */
export function describesThing(number: string, unit: string, before: string, after: string): boolean {
  if (!NAMES_THING.test(after)) return false;
  if (/^(?:foot|inch|in\.?|["”″]|rod|pole|perch|chain|link|mile|yard|meter|metre|furlong|fathom)$/i.test(unit))
    return number !== "1" || /\b(?:the|an?|said)\s+$/i.test(before);
  return /\b(?:the|an?|said|this|that|old|new|existing)\s+$/i.test(before);
}
