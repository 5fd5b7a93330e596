/** Railroads are called by the places that they join, and those are none of a deed's parties. */
import { isFirstName } from "./given-names";
import { isFirm } from "./name-words";

const A_RAILROAD = "\\b(?:rail ?(?:road|way)|r\\.?\\s?r|ry)\\b";
const NAMED = new RegExp(A_RAILROAD, "i");
const PARTED = /,|&|\band\b/gi;
const PLACE = "(?:(?!\\band\\b)[^;|\\n&,])+";
const PLACES = new RegExp(`(?<![a-z])${PLACE}(?:,${PLACE})*,?\\s*(?:&|\\band\\b)${PLACE}(?=${A_RAILROAD})`, "gi");

/** "Chicago, Rock Island & Pacific Railroad" without what parts its places, as long as it was. */
export function withPlacesTogether(party: string): string {
  if (!NAMED.test(party)) return party;
  return party.replace(PLACES, (list) =>
    arePlaces(list) ? list.replace(PARTED, (mark) => " ".repeat(mark.length)) : list,
  );
}

/** "Nels Day, Ole Fry and Great Northern Railway" are three: of a railroad's places one at least is a single word. */
function arePlaces(list: string): boolean {
  const words = list.toLowerCase().replace(/\b(ste?)\.? /g, "$1.");
  const places = words.split(PARTED).flatMap((place) => place.trim() || []);
  const isParty = (word: string) => isFirstName(word) || isFirm(word) || /^(?:an?|of)$/.test(word);
  if (places.length === 2 && !places[0]!.includes(" ")) return false; // "Elm and Kent Railroad" is read as one anyway
  return places.some((place) => !place.includes(" ")) && !places.join(" ").split(" ").some(isParty);
}
