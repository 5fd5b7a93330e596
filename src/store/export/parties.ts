/** Whether a name is that of a party to the deeds that an export carries. */
import { recordOf, records } from "./records";

/** A name without case, accents and signs. */
function NAME_NORM(name: unknown): string {
  return String(name ?? "")
    .toLowerCase()
    .normalize("NFKD")
    .replace(/[\u0300-\u036f]/g, "")
    .replace(/[^\p{L}\p{N}]+/gu, " ")
    .trim();
}

/** Nobody is called "and". */
const JOINERS_ONLY = /^(?:(?:and|or|the|of|et|al)(?: |$))*$/;

/** Every grantor, grantee and holder of these deeds, each person apart. */
export function partiesOf(events: readonly Record<string, unknown>[]): Set<string> {
  const names = events.flatMap(({ grantor, grantee, shares, interest }) => [
    grantor,
    grantee,
    ...records(shares).map(({ name }) => name),
    typeof interest === "string" ? interest : recordOf(interest).holder,
  ]);
  const parties = new Set<string>();
  for (const name of names) {
    for (const one of String(name ?? "").split(/\s(?:[Aa][Nn][Dd]|&)\s|[;&]|,\s+(?=\p{Lu})/u)) {
      const party = NAME_NORM(one);
      if (!JOINERS_ONLY.test(party)) parties.add(party);
    }
  }
  return parties;
}

/** Tells a party's name, also by a part of it or with more to it. */
export function partyTest(parties: ReadonlySet<string>): (name: unknown) => boolean {
  const byWord = new Map<string, string[]>();
  for (const party of parties) {
    for (const word of new Set(party.split(" "))) {
      const those = byWord.get(word);
      if (those) those.push(party);
      else byWord.set(word, [party]);
    }
  }

  const isPartOfOne = (name: string, words: readonly string[]) => {
    // The rarest word has the fewest parties to look through.
    const least = words.map((word) => byWord.get(word) ?? []).reduce((a, b) => (b.length < a.length ? b : a));
    return least.some((party) => holds(party, name));
  };
  const holdsOne = (words: readonly string[]) =>
    words.some((_, from) => words.some((_, to) => to >= from && parties.has(words.slice(from, to + 1).join(" "))));

  return (written) => {
    const name = NAME_NORM(written);
    if (JOINERS_ONLY.test(name) || parties.has(name)) return true;
    const words = name.split(" ");
    return isPartOfOne(name, words) || holdsOne(words);
  };
}

const holds = (text: string, words: string) => ` ${text} `.includes(` ${words} `);

/** Tells what these texts say anyway: all of its words stand together in one of them. */
export function saidIn(texts: Iterable<unknown>): (name: string) => boolean {
  const said = [...texts].map(NAME_NORM);
  return (name) => said.some((text) => holds(text, NAME_NORM(name)));
}
