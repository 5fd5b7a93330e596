/** Where a deed's words put its land: on which streets, and on which side of them. */
import { isRecord } from "../../../base";
import type { ChainDoc, Direction, EventNode, EventRecord, Fields, LandPlace, LineNode, LineTie } from "../../types";
import { isTiedToMap } from "../map/annotations";
import { list, listingText, textOf } from "../text";
import { toolNote } from "../words/note-markers";
import { grantedWords } from "../words/sentences";
import { landRead } from "./deed-readings";
import { OPPOSITE } from "./directions";
import { houseIn, STREET, STREET_RE, streetFound, streetText } from "./street-names";

export { useDeedReadings } from "./deed-readings";
export { streetKey, streetText } from "./street-names";

const TOWARDS = "(east|west|north|south)(?:erly|ern)?";
const FRONTS = "(?:front(?:ing|s)?|facing|faces|abut(?:ting|s)?|bounded|having\\s+(?:a\\s+)?frontage)";
/** "On the easterly side of Elm Road": the land lies east of it. */
const SIDE_RE = new RegExp(`\\b${TOWARDS}\\s+(?:side\\s*line|side|line)\\s+of\\s+(?:(?:said|the)\\s+)?${STREET}`, "gi");
/** "Fronting westerly on Elm Road": the road lies west of the land, and the land east of it. */
const FRONTAGE_RE = new RegExp(
  `\\b${FRONTS}\\s+${TOWARDS}\\s+(?:on|upon|along|by)\\s+(?:(?:said|the)\\s+)?${STREET}`,
  "gi",
);

/** "On the southerly side of said street", which the deed named before. */
const SAID_SIDE_RE = new RegExp(
  `\\b${TOWARDS}\\s+(?:side\\s*line|side|line)\\s+of\\s+(?:said|the)\\s+(?:same\\s+)?(?:street|road|avenue|lane|way|highway)\\b`,
  "gi",
);
/** A deed of more than one piece of land. */
const SEVERAL = /\b(?:second|another|two|three|several|both|other)\s+(?:certain\s+)?(?:lot|parcel|tract|piece)s?\b/i;
const ACROSS = /\b(?:opposite|other|each|both)\s+sides?\s+of\b|\bacross\s+(?:from|said|the)\b/i;

/**
 * Where words put a piece of land. What a deed excepts may lie across the street, so that counts for no side, and neither
 * does a street that the land lies on both sides of.
 */
export function whereLand(text: unknown): LandPlace {
  const words = streetText(text);
  const land: LandPlace = { sides: new Map(), streets: new Set(), names: new Map() };
  const granted = grantedWords(words);
  const [onSide, fronting] = [sidesIn(granted, SIDE_RE, land.names), sidesIn(granted, FRONTAGE_RE, land.names)];
  for (const [street, towards] of fronting) {
    const across = towards && OPPOSITE[towards];
    if (!onSide.has(street)) onSide.set(street, across);
    else if (onSide.get(street) === towards && SEVERAL.test(granted)) onSide.set(street, null);
  }
  const said = [...granted.matchAll(SAID_SIDE_RE)].map(([, towards]) => OPPOSITE[towards!.toLowerCase() as Direction]);
  const isAcross = SEVERAL.test(granted) && ACROSS.test(granted);
  for (const [street, side] of onSide) if (side && !isAcross && !said.includes(side)) land.sides.set(street, side);
  for (const [, name, kind] of words.matchAll(STREET_RE)) {
    const street = streetFound(name, kind);
    land.streets.add(street.key);
    if (!land.names.has(street.key)) land.names.set(street.key, street.name);
  }
  return land;
}

/** By street, the first direction that such phrases give; null where they give its opposite too. */
function sidesIn(words: string, phrase: RegExp, names: LandPlace["names"]): Map<string, Direction | null> {
  const sides = new Map<string, Direction | null>();
  for (const [, towards, name, kind] of words.matchAll(phrase)) {
    const street = streetFound(name, kind);
    const side = towards!.toLowerCase() as Direction;
    if (!sides.has(street.key)) sides.set(street.key, side);
    else if (sides.get(street.key) === OPPOSITE[side]) sides.set(street.key, null);
    if (!names.has(street.key)) names.set(street.key, street.name);
  }
  return sides;
}

/** Where a deed's land lies: by the agent's reading of it where there is one, else by the words given. */
export function landOf(doc: ChainDoc | null | undefined, event: { id: string }, text: unknown): LandPlace {
  return landRead(doc, event.id) ?? whereLand(text);
}

/** The words of a deed's record that speak of its land. What the tools noted of it may speak of other land. */
export function deedWords({ description, notes }: Partial<EventRecord>): string {
  const read = textOf(notes)
    .split("\n")
    .filter((line) => !toolNote(line));
  return [textOf(description), ...read].join("\n");
}

/**
 * Why the land of a lot's first deed can't be the other lot's, by the deeds' own words and the lots' house numbers. Whoever
 * compares many lots gives a `landAt` that reads each deed once.
 */
export function landConflicts(
  first: EventNode,
  line: LineNode,
  other: LineNode,
  doc: ChainDoc,
  landAt = (event: EventNode) => landOf(doc, event, deedWords(event.src)),
): { conflicts: string[]; parity: boolean } {
  const [house, otherHouse] = [houseIn(line.name), houseIn(other.name)];
  const parity = !!house && !!otherHouse && house.street === otherHouse.street && house.odd !== otherHouse.odd;
  const land = landAt(first);
  if (land.sides.size === 0) return { conflicts: [], parity };
  for (const event of other.events) {
    const { sides } = landAt(event);
    const conflicts: string[] = [];
    for (const [street, side] of land.sides) {
      if (sides.get(street) !== OPPOSITE[side]) continue;
      const name = land.names.get(street) ?? street;
      conflicts.push(
        `${first.id} is on the ${side} side of ${name}, ${event.id} on ${other.id} is on the ${OPPOSITE[side]} side`,
      );
    }
    if (conflicts.length > 0) return { conflicts, parity };
  }
  return { conflicts: [], parity };
}

/** What ties a line of one deed to the job's lots, from what the operation was given. */
export function lineTieOf(fields: Fields): LineTie | null {
  // A command line gives a switch without its value as true.
  const given = (value: unknown) => (value === true ? "" : textOf(value));
  const to = given(fields.tie).trim();
  const why = listingText(given(fields.why)).slice(0, 300);
  if (!to && !why) return null;
  const order = /^order:(\S+)$/.exec(to)?.[1];
  return { ...(order ? { order } : to && { event: to }), ...(why && { why }) };
}

/** Whether a deed's scan is filed and nothing was read from it: a name alone is then no reason to join on it. */
export function unreadDeed({ src }: EventNode): boolean {
  const kind = src.kind || "deed";
  if (kind !== "deed" && kind !== "foreclosure") return false;
  if (src.status === "missing" || textOf(src.description).trim()) return false;
  return list(src.documents).some(isRecord) && !isTiedToMap(src.documents);
}
