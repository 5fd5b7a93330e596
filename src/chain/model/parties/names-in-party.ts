/**
 * The names under which an index has a party: of each person and each company, as written. Deeds add much that is no name
 * of its own: a wife's first name, where people live, in what office they sign.
 */
import { textOf } from "../text";
import { writtenOut } from "./index-words";
import { isCompanyWord, isOwnWord, SUFFIX } from "./party-words";
import { partyPeople, plainName, TOWN_IN_STATE, withoutInnerCommas } from "./people";

/** To the clause's end: whoever follows ", and" is a party again. */
const REST = "(?:(?!,\\s+and\\b)[^;])*";
// biome-ignore format: a table reads best in rows
const OFFICES = [
  "trustees?", "execut(?:ors?|rix)", "administrat(?:ors?|rix)", "guardians?", "conservators?", "personal\\s+representatives?",
  "(?:deputy\\s+)?sheriffs?", "marshals?", "treasurers?", "(?:tax\\s+)?collectors?(?:\\s+of\\s+taxes)?", "selectm[ae]n",
  "commissioners?", "receivers?", "assignees?(?:\\s+in\\s+\\w+)?", "clerks?", "mortgagees?",
];
const OFFICE = `(?:${OFFICES.join("|")})`;
/** "…, trustees of the Howe and Poe Trust", "… by Cal Fry, his attorney". */
const IN_OFFICE = new RegExp(
  `(?<=\\S),?\\s+(?:(?:as\\s+)?(?:\\w+\\s+)?${OFFICE}\\s+(?:of|under|for|u/)|by\\s)${REST}`,
  "gi",
);
/** Whoever conveys for the dead, or for a child, never owned the land. */
const FOR_THE_OWNER =
  /,?\s+(?:as\s+)?(?:[a-z]+\s+)?\b(execut(?:ors?|rix)|administrat(?:ors?|rix)|personal\s+representatives?|guardians?|conservators?)(?:\s+(?:with|annexed|and|last|late|will|testament|estate|the|said))*\s+(?:of|for|under)\s+(?:(?:the|last|late|said|will|and|testament|estate|of)\s+)*(?=\S)/i;
const ALSO_CALLED =
  /[\s,(]+(?:formerly(?:\s+known\s+as|(?!\s+of\b))|(?:(?:now|also)\s+)?known\s+as|[afn]\/?k\/?a|n[ée]e|born)\.?\s+([^,;()&]+?)(?=\s*(?:[,;()&]|\band\b|$))/gi;
/** "… as joint tenants and not as tenants in common" is how they hold. */
const TENANCY =
  /,?\s+(?:as\s+)?(?:joint\s+tenants|tenants\s+(?:in\s+common|by\s+the\s+entirety)|husband\s+and\s+wife)\b(?:(?!,\s+and\s+(?!not\b))[^;])*/gi;
const JOINED = /,?\s+(?:joined\s+(?:herein\s+)?by|\/)\s+/gi;
/** "…, in the County of Strafford and State of New Hampshire" is where somebody lives. */
const COUNTY_AND_STATE =
  /(?<=\S),?\s+(?:(?:in|of)\s+)?(?:the\s+)?(?:said\s+)?county\s+of\s+[^,;]+?,?\s+(?:and\s+)?(?:the\s+)?(?:state|commonwealth)\s+of\s+(?:(?:new|north|south|west|rhode)\s+)?\p{L}+/giu;
/** An old bank's or college's name begins with who runs it: "The President, Directors and Company of the Granite Bank". */
const RUN_BY =
  /\b(?:the\s+)?president,?\s+(?:(?:and\s+)?(?:directors|trustees|fellows|managers),?\s+)?(?:(?:and|&)\s+(?:company|co\.)\s+)?of\s+(?:the\s+)?/gi;
const BESIDE_NAMES = [TENANCY, COUNTY_AND_STATE, RUN_BY, IN_OFFICE];

const SURNAME_FIRST = /^(?:(?:de|del|la|le|du|van|von|der|den|st\.?)\s+)*[\p{L}'-]+,\s*\p{L}/iu;
/** What a company's own name goes on with after "and". */
const COMPANY_TAIL =
  /^(?:sons?|brothers|bros|associates|trust|loan|savings|gas|oil|light|power|electric|water|iron|steel|coal|timber|lumber|land|mining|development|investment|merchants|mechanics)\b/i;

/** "The heirs of Ann Day" sell what the index has under her name. */
const FOR_THE_DEAD = /^(?:the\s+)?(?:(?:heirs(?:[\s-]+at[\s-]+law)?|devisees|estate)\s+of\s+(?:the\s+)?(?:late\s+)?)?/i;
const RELATION =
  /^(?:(?:his|her|their)\s+)?(?:wife|wives|husbands?|spouses?|widow|children|sons?|daughters?|brother|sister)\b,?\s*/i;
const RELATION_AFTER = /\s+(?:his|her)\s+(?:wife|husband|spouse)$/i;
const NO_NAME = new RegExp(
  `^an?\\s|\\b(?:interests?|county|commonwealth|state|${OFFICE})$|^(?:new|north|south|west|rhode)\\s+\\S+$`,
  "i",
);

export function namesIn(party: unknown): string[] {
  const written = writtenOut(textOf(party)).split(";").map(ownersSpokenFor).join("; ");
  const also = [...written.matchAll(ALSO_CALLED)].map(([, name]) => name!);
  const text = written
    .replace(ALSO_CALLED, " ")
    .replace(/\([^()]*\)|[()]/g, " ")
    .replace(JOINED, " and ")
    .replace(TOWN_IN_STATE, "$1");
  const bare = withoutInnerCommas(BESIDE_NAMES.reduce((left, words) => left.replace(words, ""), text));
  const found = [...withFamilies(bare.split(";").flatMap(namesTogether)), ...also];
  return found.length > 0 ? found : [textOf(party)];
}

/** "Ben Day and Eve Poe, executrix of the will of Ann Day" are Ben and Ann Day. */
function ownersSpokenFor(clause: string): string {
  const office = FOR_THE_OWNER.exec(clause);
  if (!office) return clause;
  const signers = clause.slice(0, office.index).split(/,?\s*(?:\band\b|&)\s*/i);
  const own = /s$/i.test(office[1]!) ? [] : signers.slice(0, -1);
  return [...own, clause.slice(office.index + office[0].length)].join(" and ");
}

/** "Ben and Ann Day", "DAY BEN & ANN": the index has each under the family name that is written once. */
function withFamilies(names: readonly string[]): string[] {
  const firstWhole = names.findIndex(isWhole);
  if (firstWhole < 0) return [...names];
  const family = names[firstWhole]!.replace(/,.*/, "")
    .split(/\s+/)
    .filter((word) => !SUFFIX.test(plainName(word)));
  return names.flatMap((name, at) => {
    if (isWhole(name)) return name;
    if (at < firstWhole) return `${name} ${family.at(-1)}`;
    return /[a-z]/.test(name) ? [] : `${family[0]} ${name}`;
  });
}

/** More than a first name and initials. */
const isWhole = (name: string) =>
  name
    .split(/\s+/)
    .slice(1)
    .some((word) => /\p{L}[\p{L}'’-]/u.test(word));

/** Of parties joined by "and" and commas. */
function namesTogether(text: string): string[] {
  const parts: string[] = [];
  for (const part of text.split(/&|\band\b/i).map((each) => each.trim())) {
    const before = parts.at(-1);
    if (before && isTail(before, part)) parts[parts.length - 1] = `${before} and ${part}`;
    else if (part) parts.push(part);
  }
  const givenFirst = parts.some((part) => isWhole(part) && !part.includes(","));
  return parts.flatMap((part) => (SURNAME_FIRST.test(part) && !givenFirst ? [part] : namesListed(part)));
}

/** "Howe & Sons", "Kent Oil and Gas Company". */
function isTail(before: string, part: string): boolean {
  const words = plainName(part).split(" ");
  const isCompany = words.some(isCompanyWord);
  return COMPANY_TAIL.test(part) || (isCompany && (!isWhole(before) || !words.some(isOwnWord)));
}

function namesListed(text: string): string[] {
  const names: string[] = [];
  for (const part of text.split(",").map((each) => each.trim())) {
    if (/^(?:late\s+)?(?:of|in|residing|whose)\s/i.test(part)) break; // the rest is an address
    const named = part.replace(FOR_THE_DEAD, "");
    const name = withoutHome(named.replace(RELATION, "").replace(RELATION_AFTER, ""));
    if (name !== named && !isWhole(name)) continue; // "and Mary, his wife"
    const isNamed = /^[\p{Lu}\d]/u.test(name) || !/\p{Lu}/u.test(text);
    if (isNamed && !NO_NAME.test(name) && partyPeople(name).length > 0) names.push(name);
  }
  return names;
}

/** "Ben Day of Dover" lives there, but an "Estate of Ann Day" is hers. */
function withoutHome(name: string): string {
  const [who = ""] = name.split(/\s+(?:late\s+)?of\s/i, 1);
  return isWhole(who) ? who : name;
}
