/** The ways in which one person, company or town may be written. Names are in plain form. */
import { A_FORM, A_PUBLIC_BODY, A_STATE, isCompanyWord, isTelling, SUFFIX } from "./party-words";

/**
 * Each person under every name they go by, the likeliest first. An index writes in capitals, and mostly puts the family
 * first: "DAY ANN M & BEN" are Ann M. Day and Ben Day.
 */
export function namesOf(people: readonly string[][], isIndexed: boolean): string[][] {
  return people.map(([name = "", ...others], at) => {
    const names = isWhole(name) ? ordersOf(name, isIndexed) : [];
    // "ANN MARIE" after "DAY BEN" has his family name too.
    const isShort = names.length === 0 || (isIndexed && at > 0 && name.split(" ").length < 3);
    if (isShort) names.push(...surnamesBeside(people, at, isIndexed).map((surname) => withSurname(name, surname)));
    if (!isWhole(name)) names.push(name);
    // "Eve Poe, née Orr" was Eve Orr.
    for (const other of others) {
      if (isWhole(other)) names.push(...ordersOf(other, isIndexed));
      else names.push(other, withSurname(names[0]!.slice(0, names[0]!.lastIndexOf(" ")), other));
    }
    return names;
  });
}

/** More than first names and initials. */
const isWhole = (name: string) => /^\S+ (?:\S+ )*?(?!(?:jr|sr|i+v?|2nd|3rd)\b)[^ ]{2}/.test(name);

function ordersOf(name: string, isIndexed: boolean): string[] {
  const [, place, body, state] = (MAY_BE_TOWN.test(name) && TOWN.exec(name)) || [];
  if (place) return [name, `${body} of ${place}${state}`];
  if (name.includes(" of ")) return [name, name.replace(/ of (?:the )?/g, " ")];
  if (!isIndexed || name.split(" ").some(isCompanyWord)) return [name];
  const [first, second, ...rest] = name.replace(PREFIXED, (surname) => surname.replaceAll(" ", "")).split(" ");
  const givenFirst = [withSurname([second, ...rest].join(" "), first!), name];
  // "GARCIA LOPEZ MARIA"
  return rest.at(-1)?.[1] ? [...givenFirst, withSurname(rest.join(" "), `${first} ${second}`)] : givenFirst;
}

/** "VAN DYKE PETER", "DE LA CRUZ JUAN" and "MC NAMARA ANN" begin with one surname each. */
const PREFIXED = /^(?:(?:de|del|della|di|da|du|la|le|van|von|der|den|st|ste|mac|mc|o|d) )+(?=[a-z]{2})/;

/** "Kent County" and an index's "KENT COUNTY OF" are the County of Kent. */
const MAY_BE_TOWN = / (?:county|town|township|borough|city|village)\b/;
const TOWN = new RegExp(`^(.+) (county|town|township|borough|city|village)(?: of)?((?: ${A_STATE})?)$`);

function surnamesBeside(people: readonly string[][], at: number, isIndexed: boolean): string[] {
  const [before, after] = [people.slice(0, at).reverse(), people.slice(at + 1)].map(
    (others) => others.find(([name]) => isWhole(name!))?.[0],
  );
  if (!isIndexed || !before) return [after ?? before].flatMap((name) => (name ? surnameOf(name) : []));
  const [first, second, third] = before.replace(PREFIXED, (surname) => surname.replaceAll(" ", "")).split(" ");
  return third?.[1] ? [first!, `${first} ${second}`] : [first!];
}

/** "John Jr" and "Orr" are John Orr, Jr. */
function withSurname(given: string, surname: string): string {
  const at = given.lastIndexOf(" ") + 1;
  return SUFFIX.test(given.slice(at)) ? `${given.slice(0, at)}${surname} ${given.slice(at)}` : `${given} ${surname}`;
}

/** A name's last word, but for "Jr." and "Inc." */
export function surnameOf(name: string): string {
  const last = name.slice(name.lastIndexOf(" ") + 1);
  if (isTelling(last)) return last;
  return name.split(" ").findLast(isTelling) ?? last;
}

/** An apostrophe may part a name or not: "Ka'aihue", "Kaaihue". */
export const isOneName = (a: string, b: string): boolean =>
  a === b ||
  (a[0] === b[0] && (a.replaceAll(" ", "") === b.replaceAll(" ", "") || isWithMore(a, b) || isWithMore(b, a)));

/** A company's "Inc." and a town's state are often left out. */
const isWithMore = (full: string, short: string) =>
  full.startsWith(short) && short.includes(" ") && (PUBLIC.test(short) ? STATE : FORMS).test(full.slice(short.length));

const FORMS = new RegExp(`^(?: ${A_FORM})+$`);
const ENDS_IN_FORM = new RegExp(` ${A_FORM}$`);
export const hasForm = (name: string): boolean => ENDS_IN_FORM.test(name);
const PUBLIC = new RegExp(`\\b${A_PUBLIC_BODY}\\b`);
const STATE = new RegExp(`^ ${A_STATE}$`);
