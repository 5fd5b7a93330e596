/** A party without what deeds say about its people: where they live, what they are to each other, how long they hold. */

import { OF_A_PLACE } from "./party-words";

const ONLY_NAMES = /^[A-Z][\w.'-]* (?:[A-Z][\w.'-]* )*[A-Z][\w.'-]*$/;

/** "Ann Day, spinster," but not another name of hers, nor who signs for her. */
const SAID_OF_THEM =
  /,\s+(?=[a-z])(?!(?:and|et|or(?=\s+[A-Z])|formerly|now|also|known|n[eé]e|aka|fka|nka|by|agents?|attorneys?|remainder|an? (?:\w+ )*partnership (?:composed|consisting)|(?:his|her|their|its) (?:\w+ )*(?:agents?|attorneys?))\b|[afn]\/k\/a)(?:(?!\s+and\s+[A-Z])[^,;&])+/g;

/** An index leaves the others out. */
export const AND_OTHERS = /,?\s+(?:et\.?\s*als?\b\.?|(?:and|&)\s+(?:\w+\s+)?others\b)/i;

/** What is "of" a place may be its bank or its church, which the place tells apart. */
const BODY = new RegExp(`\\b${OF_A_PLACE}\\b`, "i");
const AT_HOME = /\s(?:(?:late|now|both|all|formerly)\s)?of\s/i;

/** Whoever may sell the land in their lifetime needs nobody else. */
const WITH_POWER = /\bpower\b.*\b(?:convey|sell|dispose)/i;
const REMAINDER =
  /,?\s*(?:(?:and|with|the)\s+)*(?:remainder\s+(?:over\s+)?(?:to|in)|(?:then|thereafter|(?:at|on|upon|after)\s+(?:his|her|their)\s+(?:death|decease))\s+to)\s+/i;
const HOLDS_FOR_LIFE =
  /,?\s*\b(?:for|during)\s+(?:(?:the term of|his|her|their|natural|joint)\s+)*(?:life|lives|lifetime)\b/gi;

export function personsNamed(party: string): string {
  const text = party.replace(/^\s*(?:the\s+)?inhabitants\s+of\s+(?:the\s+)?/i, "");
  if (ONLY_NAMES.test(text)) return text;
  const { holders, remainder } = lifeEstate(text);
  return (remainder && !WITH_POWER.test(text) ? `${holders} and ${remainder}` : holders)
    .replace(/,?\s+(?:who\s+)?(?:acquired|took)\s+title\s+as\s+/i, ", formerly ")
    .replace(AND_OTHERS, "")
    .replace(/,?\s+et\.?\s*(?:ux|vir)\b\.?/gi, "")
    .replace(SAID_OF_THEM, "")
    .split(/(\s*[,;&]\s*|\s+and\s+)/i)
    .map((part) => part.replace(/^(?:(?:his|her)\s+)?(?:wife|husband)\s+(?=\S)/i, ""))
    .map(withoutPlace)
    .join("");
}

/** "Ann Day of Bath" is Ann Day. */
function withoutPlace(part: string): string {
  const [name] = part.split(AT_HOME, 1);
  return name!.includes(" ") && !BODY.test(name!) ? name! : part;
}

/** Who holds for life, and who takes the land after them. */
export function lifeEstate(party: string): { holders: string; remainder: string } {
  const found = /remainder|\blife\b/i.test(party) && REMAINDER.exec(party);
  if (!found) return { holders: party, remainder: "" };
  const holders = party.slice(0, found.index).replace(HOLDS_FOR_LIFE, "");
  return { holders, remainder: party.slice(found.index + found[0].length) };
}
