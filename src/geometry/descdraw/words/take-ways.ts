import type { Item } from "./items";
import { takeNextCurves } from "./take-curves";
import {
  type Direction,
  isAway,
  isCapital,
  isFromCorner,
  isName,
  isPause,
  lengthBefore,
  ownLength,
  rolesOf,
  says,
  sayUnknown,
  type Walk,
} from "./walk";

/** Takes a direction into the account: the way that the call runs, a side of the land, or where something stands. */
export function takeWay(walk: Walk, item: Direction, i: number): void {
  const { items, place, label } = walk;
  const next = items[i + 1];
  const isFigures = item.given === "figures";
  if (label === "concave") {
    walk.label = null;
    return;
  }
  if (takeNextCurves(walk, item, i)) return;
  if (!item.isSide) walk.isNumbered = false; // "along Lots 3 and 4, N 45 E 6 1/2 poles"
  if (place === "lot") walk.strays += isFigures ? 1 : 0;
  else if (item.isSide) takeSide(walk, i);
  else if (label === "chord" && !(walk.curve.length && walk.curve.az !== undefined)) {
    walk.strays += walk.curve.az === undefined || walk.curve.az === item.az ? 0 : 1;
    walk.curve.az = item.az;
  } else if (label === "radius") walk.label = next?.kind === "length" ? label : null;
  else if (isElsewhere(walk, i)) {
    walk.isOthers = next?.kind === "length" || isPause(next) || rolesOf(next).has("plain");
    walk.place = "corner";
  } else if (isWhere(walk, item, i)) {
    walk.place = "along";
  } else if (item.given !== "word" || place === "open" || !isSomebody(walk, item, i)) {
    // "… 20 rods to a stake, northerly by the river" runs on.
    walk.isSeveral ||= place !== "open" && !!ownLength(walk) && walk.ways.length > 0;
    walk.ways.push(item);
    walk.place = "open";
  }
}

/** "South of the house"; behind names also "from" it, and "50 feet N 10 W of the well". */
function isWhere({ items, place }: Walk, { given }: Direction, i: number): boolean {
  const isFigures = given === "figures";
  if (place === "open") return !isFigures && says(items[i + 1], /^of$/i);
  // "1320 feet N 0°10' W and 50 feet West of the corner"
  const isFirst = items[i - 1]?.kind === "length" && says(items[i + 1], /^(?:and|&)$/i);
  if (isFromCorner(items, lengthBefore(items, i))) return true;
  return isFigures && !isFirst ? says(items[i + 1], /^of$/i) : isAway(items, i);
}

/** "| The westerly line of Howe …" */
function takeSide(walk: Walk, i: number): void {
  walk.hasSide = true;
  if (walk.place !== "open") return;
  if (walk.ways.length || walk.lengths.length) sayUnknown(walk, i);
  walk.place = "along";
}

/** "… to a stake from which an oak bears | S 20 W 5 varas", "… to a pin | S 40 W 212 feet from the corner". */
function isElsewhere(walk: Walk, i: number): boolean {
  const { items, place, ways } = walk;
  const before = says(items[i - 1], /^\.$/) ? items[i - 2] : items[i - 1];
  const isBehindAll = walk.isLed && !!ownLength(walk) && ways.length > 0;
  if (walk.isWitness || (place !== "open" && says(before, /^distant$/i))) return true;
  const length = walk.isOfCorner && says(items[i + 1], /^,$/) ? i + 2 : i + 1;
  if (items[length]?.kind === "length" && isAway(items, length + 1) && (place !== "open" || walk.isOfCorner))
    return true;
  // "Beginning at a stake and bearing | N 45 E 100 feet to a stone"
  const isOn = says(before, /^bearing$/i) && says(items[i - 2], /^and$/i);
  return rolesOf(before).has("bears") && !isOn && (isBehindAll || walk.isOfCorner || place !== "open");
}

const STREET = /^(?:st|ave?|rd|blvd|dr|ln|ct|pl|sq|hwy|pkwy)$/i;
const LETTER = /^\p{Lu}\.?$/u;

/**
 * Behind a name a bare "West" can be one too: "by land of Joseph West 20 rods". Only a bearing in figures tells then that it
 * isn't the way.
 */
function isSomebody(walk: Walk, item: Item, i: number): boolean {
  const { items, ways } = walk;
  const isStreet = says(items[i - 1], /^\.$/) && says(items[i - 2], STREET); // "2nd Ave. West"
  const [before, next] = [items[isStreet ? i - 2 : i - 1], items[i + 1]];
  if (rolesOf(next).has("way")) return false; // "on a north course"
  const name = next?.kind === "way" && isCapital(item) && isCapital(next) ? items[i + 2] : next; // "by East North Street"
  if (isName(name) && !rolesOf(name).has("mark")) return true; // "by West Street"
  const isLetter = says(item, LETTER);
  if (isLetter && (says(next, LETTER) || says(says(before, /^\.$/) ? items[i - 2] : before, LETTER))) return true; // "J. S. Howe"
  if (
    before?.kind === "number" &&
    items.slice(Math.max(0, i - 5), i).some((one) => says(one, /\b(?:township|range|road|street|avenue)s?$/i))
  )
    return true; // "Range 4 West"

  const behind = says(next, /^,$/) ? items[i + 2] : next;
  if (isTownsQuarter(items, i) && !(ownLength(walk) && /^(?:length|number)$/.test(behind?.kind ?? ""))) return true;
  const isFar = says(behind, /^(?:for|(?:an?|the) distance(?: of)?)$/i); // "West for a distance of 20 rods"
  const goesOn =
    isFar ||
    rolesOf(behind).has("about") ||
    behind?.kind === "length" ||
    behind?.kind === "number" ||
    rolesOf(behind).has("along");
  const isThing = ["thing", "side", "mark"].some((role) => rolesOf(before).has(role as "thing"));
  const isNobodys =
    !says(item, /^\p{Lu}/u) || (!ways.length && rolesOf(before).has("side") && says(before, /^\p{Ll}/u));
  if (goesOn && (isPause(before) || (isThing && isNobodys))) return false; // "by the wall west 20 rods", "along the line West 20 rods"

  const isTold = behind?.kind === "way" && (behind.given === "figures" || (behind !== next && !behind.isSide)); // "by West, N 45 E"
  // "… 20 rods to a stone marked E", "… 33 feet to County Road E, which …": all of the call is told.
  const isLast = !next || says(next, /^[.;)]$/) || (isLetter && isCapital(before) && says(next, /^,$/));
  if (isLast && !isPause(before) && ownLength(walk) && ways.some(({ given }) => given === "figures")) return true;
  const isKnown = isTold || ways.some(({ given }) => given === "figures");
  const isEnded = ways.length > 0 && (!goesOn || says(next, /^,$/));
  const isLed = isCapital(item) && says(before, isTold ? /^(?:by|with|of|and|&)$/i : /^(?:by|with|of)$/i);
  const isSurname = !isLetter && (isLed || (isName(before) && isCapital(before)) || says(before, LETTER));
  if (!(isKnown || isEnded) || !isSurname)
    walk.twofold ??= isPause(before) || !before ? item.text : `${before.text} ${item.text}`;
  return true;
}

/** "To Peachtree Street, | N.E.", "along 108TH AVENUE | S.E.", where a bearing in figures tells the way. */
function isTownsQuarter(items: readonly Item[], i: number): boolean {
  const street = items[says(items[i - 1], /^[,.]$/) ? i - 2 : i - 1];
  const isStreets = says(street, STREET) || says(street, /^(?:road|street|avenue|lane|way|drive|place|court)$/i);
  const isTold = items.some((item) => item.kind === "way" && item.given === "figures");
  return isTold && isStreets && says(items[i], /^[NS]\.?[EW]\.?$/);
}
