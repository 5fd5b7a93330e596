/** Railroads are called by the places that they join, and those are none of a deed's parties. */
import { isFirstName } from "./given-names";
import { isFirm } from "./name-words";

const A_RAILROAD = "\\b(?:rail ?(?:road|way)|r\\.?\\s?r|ry)\\b";
const NAMED = new RegExp(A_RAILROAD, "i");
const PARTED = /,|&|\band\b/gi;
/** Where their names begin. No family is called so: "Berg, Ole & Great Northern Railway" and "Ole Berg & Wabash Railroad" are two. */
const TOWNS =
  "atchison|atlantic|buffalo|burlington|cedar rapids|chicago|cincinnati|delaware|des moines|detroit|dubuque|duluth|fort worth|galveston|grand rapids|gulf(?=,)|kansas city|milwaukee|minneapolis|missouri,? kansas|new york|omaha|philadelphia|pittsburgh|rock island|sioux city|st\\.? (?:joseph|louis|paul)|toledo";
const PLACE = "(?:(?!\\band\\b)[^;|\\n&,])+";
const PLACES = new RegExp(
  `(?<=(?:^|[;|\\n&]|\\band\\b)\\s*(?:the )?)(?:${TOWNS})\\b(?:${PLACE})?(?:,${PLACE})*,?\\s*(?:&|\\band\\b)${PLACE}(?=${A_RAILROAD})`,
  "gi",
);

/** "Chicago, Rock Island & Pacific Railroad" without what parts its places, as long as it was. */
export function withPlacesTogether(party: string): string {
  if (!NAMED.test(party)) return party;
  return party.replace(PLACES, (list) =>
    isOneAnyway(list) || hasParty(list) ? list : list.replace(PARTED, (mark) => " ".repeat(mark.length)),
  );
}

/** "Chicago & North Western Railway" */
const isOneAnyway = (list: string): boolean => /^\w+ (?:&|and) /i.test(list);

/** "Chicago Title Company, Ann Day and Wabash Railroad" are three. */
const hasParty = (list: string): boolean =>
  list
    .toLowerCase()
    .replace(/\bste?\.? \w+/g, "")
    .split(/[^a-z]+/)
    .some((word) => isFirstName(word) || isFirm(word));
