/** Where in a name its family's stands, and whose a first name takes where that is written once for several. */
import { isFirstName, isNoFamily, mayBeOnes } from "./given-names";
import { isMixed } from "./name-words";
import type { Named } from "./named";
import { A_PREFIX, isCompanyWord, isSuffix, PARTICLES, withoutLastSuffix } from "./party-words";

/** "VAN DYKE PETER", "DE LA CRUZ JUAN" and "MC NAMARA ANN" begin with one surname each. */
export const FAMILY_FIRST = new RegExp(`^(?:${A_PREFIX}['’]?\\s+(?=\\p{L}{2}))*[^\\s,]+`, "iu");
/** In "Van Day" Van is a first name. */
export const FAMILY_LAST = new RegExp(`(?:(?<=\\s)${PARTICLES}\\s+)*\\S+$`, "i");

/** More than first names and initials. */
export const isWhole = (name: string) => /^\S+ (?:\S+ )*?(?!(?:jr|sr|i+v?|2nd|3rd)\b)[^ ]{2}/.test(name);

export interface Family {
  /** Whether their own name has it, as far as one can tell. */
  isOwn: boolean;
  /** Else, or where one can't tell, that of whoever they are named with. */
  beside: string;
}

/** Whether a name has its family's: John Paul and Hannah Rose "perhaps" have. */
type HasOwn = "sure" | "likely" | "perhaps" | "none";

export function familiesOf(people: readonly Named[]): Family[] {
  const inClause = ({ clause }: Named) => people.filter((other) => other.clause === clause);
  const own = new Map(people.map((one) => [one, hasOwn(one, inClause(one))]));
  return people.map((one, at) => {
    if (own.get(one) === "sure") return { isOwn: true, beside: "" };
    const lender = lenderTo(one, people, own);
    const beside = lender ? familyOf(lender, people.indexOf(lender) < at) : "";
    return { isOwn: own.get(one) !== "none", beside };
  });
}

/**
 * Whose family name a first name has, where that is written once for several. It is that of the one before: in an index ("DAY BEN &
 * ANN"), behind "Day, Ben", and for a wife ("Ben Day and Ann, his wife, and Cal Fox"). Else it is that of the next one ("Ben and Ann
 * Day"), or of the last, where none follows. Another clause lends one only where its own has none: "Ben Day and Ann; Cal Fox".
 */
function lenderTo(one: Named, people: readonly Named[], own: ReadonlyMap<Named, HasOwn>): Named | undefined {
  const having = (...has: HasOwn[]) => people.filter((other) => other !== one && has.includes(own.get(other)!));
  // "John Paul" may be a whole name: he lends it to his wife, or where nobody else does.
  const known = one.isKin ? [] : having("sure", "likely");
  const others = known.length > 0 ? known : having("sure", "likely", "perhaps");
  const near = others.filter(({ clause }) => clause === one.clause);
  const lenders = near.length > 0 ? near : others;
  const at = people.indexOf(one);
  const before = lenders.findLast((other) => people.indexOf(other) < at);
  const after = lenders.find((other) => people.indexOf(other) > at);
  return ((one.isIndexed || one.isKin || before?.family) && before) || after || before;
}

/** `near`: all of its clause; the first shows how it is written. */
function hasOwn(one: Named, near: readonly Named[]): HasOwn {
  const words = one.names[0]!.split(" ");
  const isFirst = one === near[0];
  if (one.isKin) return "none";
  if (!isWhole(one.names[0]!)) {
    if (!one.isIndexed || words.length === 1) return "none";
    if (isFirst) return "sure"; // "DAY B"
    // "DAY B & FOX A", but "DAY B & ANN A", "DAY B A & C D"
    return isWhole(near[0]!.names[0]!) || isFirstName(words[0]!) || words[0]!.length === 1 ? "none" : "likely";
  }
  if (one.family || words.length > 2 || words.some(isCompanyWord)) return "sure";
  if (near[0]!.family) return "none"; // "Day, Ben & Mary Ann"
  if (one.isIndexed ? isFirst : near.length === 1) return "sure";
  // "Mary Ann and Max Day"; but John Paul and Hannah Rose may be whole names.
  if (areFirstNames(one, near)) return isNoFamily(words.at(-1)!) ? "none" : "perhaps";
  if (words[0] === "thi") return "none"; // "NGUYEN VAN MINH & THI HOA"
  return one.isIndexed ? "likely" : "sure"; // "DAY BEN & FOX IDA"
}

/** "Mary Ann" beside "Ben Day"; but "Ann Thomas" beside "James Thomas" has his family's name. */
export function areFirstNames(one: Named, near: readonly Named[]): boolean {
  const words = one.names[0]!.split(" ").filter((word) => word.length > 1); // "J Paul"
  const others = near.filter((other) => other !== one).flatMap(({ names }) => names[0]!.split(" "));
  return mayBeOnes(words) && !words.some((word) => others.includes(word));
}

/** An index writes in capitals, and mostly puts the family first. Some write "Day Ben J; Fox Ann". */
export function markIndexed(people: readonly Named[]): void {
  const hasMiddleInitial = people.some(({ names: [name = ""] }) => /\b\S \S{2}/.test(name));
  const isListed = !hasMiddleInitial && people.some((one) => isFamilyFirst(one, people));
  for (const one of people) {
    const [first, ...others] = people.filter(({ clause }) => clause === one.clause).map(({ names }) => names[0]!);
    const areGivenFirst = isGivenFirst(first!) || (!isWhole(first!) && others.some(hasFamilyLast));
    one.isIndexed = !one.family && (isMixed(one.written[0]!) ? isListed : !areGivenFirst);
  }
}

/** "Day Ben J", "Oshiro T K", "Norris Ellen", "Reyes Juan Carlos"; but "Zenas B and Ann Day" and "Orrin Allen". */
function isFamilyFirst({ names: [name = ""], written: [text = ""] }: Named, people: readonly Named[]): boolean {
  const [first = "", ...others] = name.split(" ").filter((word) => !isSuffix(word));
  if (!isMixed(text) || isFirstName(first) || others.length === 0) return false;
  // "Garner Steve & Ann"
  const isLone = ({ names, isKin }: Named) => !isKin && isFirstName(names[0]!);
  const isFirst = others.length > 1 || isNoFamily(others[0]!) || people.slice(1).some(isLone);
  const endsInInitial = / \p{L}$/u.test(text) && (others.length > 1 || people.length === 1);
  return endsInInitial || (isFirst && others.every(isFirstName));
}

/** "JOHN A & MARY B DAY" and "JOHN A & MARY DAY" are of one family, which stands last; "DAY B & MARY" are too, and it stands first. */
const hasFamilyLast = (name: string) => /^\S{2,} \S \S{2}/.test(name) || (isWhole(name) && isGivenFirst(name));

/** "MARY DAY", "J PAUL DAY", "JOHN PAUL DAY", "JOHN & MARY DAY"; but "THOMAS BERTRAM" and "THOMAS JOHN A" may be of the Thomas family. */
function isGivenFirst(name: string): boolean {
  const [first = "", ...others] = name.split(" ").filter((word) => !isSuffix(word));
  if (others.length === 0) return isFirstName(first);
  if (/^[^do]$/.test(first)) return true; // "O BRIEN BEN"
  const last = others.at(-1)!;
  if (last.length < 2 || others.some(isCompanyWord) || !isFirstName(first) || isFirstName(last)) return false;
  return isNoFamily(first) || (others.length > 1 && (others[0]!.length === 1 || isFirstName(others[0]!)));
}

export function familyOf(one: Named, isBefore = true): string {
  const name = withoutLastSuffix(one.written[0]!);
  return one.family ?? (isBefore && one.isIndexed ? FAMILY_FIRST : FAMILY_LAST).exec(name)?.[0] ?? "";
}
