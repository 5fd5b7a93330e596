/** Whether the names searched for include the party that had to be. Indexes write names their own way. */
import { isRecord } from "../../../base";
import type { EventRecord, SearchRecord } from "../../types";
import { list, textOf } from "../text";
import { isOwnWord, nameLikeness, plainName, SUFFIX } from "./parties";

// biome-ignore format: a table reads best in rows
const COMPANY = new Set([
  "llc", "inc", "incorporated", "corp", "corporation", "co", "company", "companies", "trust", "lp", "llp", "ltd",
  "limited", "partnership", "partners", "association", "assoc", "bank", "realty", "properties", "property", "holdings",
  "group", "enterprises",
]);
const AS_TRUSTEE = / (?:as )?(?:trustees?|tr)(?: .*)?$/;
const IN_ROLE = / (?:et (?:als?|ux|vir)|heirs|deceased|decd)(?: .*)?$/;
const ORDINAL = /^[23]d$/;

/** One party, or a list of them. */
export function partyList(value: unknown): string[] {
  return (Array.isArray(value) ? value : [value]).map((party) => textOf(party).trim()).filter(Boolean);
}

export function partiesOf(event: EventRecord, field: "grantor" | "grantee"): string[] {
  return isRecord(event) ? partyList(event[field]) : [];
}

/**
 * The words an index search for the party must name: a company's first word of its own, a person's family name. Capitals
 * without a comma may put the family name first or last, so there both ends count.
 */
export function familyWords(party: unknown): string[] {
  const name = textOf(party);
  const words = baseWords(name);
  if (words.some((word) => COMPANY.has(word))) return words.filter(isOwnWord).slice(0, 1);
  const [head = "", ...afterComma] = name.split(",");
  const named = baseWords(head).filter((word) => !SUFFIX.test(word) && !ORDINAL.test(word));
  if (afterComma.length === 0 && /[A-Z]/.test(head) && !/[a-z]/.test(head)) {
    const long = named.filter((word) => word.length > 1);
    if (long.length > 1 && long[0] !== long.at(-1)) return [long[0]!, long.at(-1)!];
  }
  return named.slice(-1);
}

export function familyWord(party: unknown): string | null {
  return familyWords(party).at(-1) ?? null;
}

export function nameSearchedIs(searched: unknown, party: unknown): boolean {
  const words = wordsOf(plainName(searched));
  if (!familyWords(party).every((word) => words.includes(word))) return false;
  if (nameLikeness(searched, party) !== "none") return true;
  const own = words.filter(isOwnWord);
  const theirs = wordsOf(plainName(party)).filter(isOwnWord);
  return own.length > 0 && own.every((word) => theirs.includes(word));
}

/** The parties wanted, when no name searched for is any of theirs. */
export function namesMiss(search: SearchRecord, wanted: unknown): string {
  const parties = partyList(wanted);
  const isSearched = list(search.names).some((name) => parties.some((party) => nameSearchedIs(name, party)));
  return isSearched ? "" : parties.join(" or ");
}

/** What is said after a name of a trusteeship or a role is no part of it. */
const baseWords = (name: string) => wordsOf(plainName(name).replace(AS_TRUSTEE, "").replace(IN_ROLE, ""));

const wordsOf = (plain: string) => plain.split(" ").filter(Boolean);
