/** Which parties of a chain may be one owner: by name, or by whom they convey and take for. */

import { remembered } from "../groups";
import { textOf } from "../text";
import { decedents } from "./families";
import { isFirstName } from "./given-names";
import { isMixed } from "./name-words";
import { nameLikeness, type ReadParty } from "./parties";
import { isOwners } from "./signing";

export interface PartyMatcher {
  /** The party and the people it stands for. */
  standsFor(party: unknown): readonly string[];
  /** Whether two names are the same or close. */
  likeNames(a: string, b: string): boolean;
  alike(a: unknown, b: unknown): boolean;
}

/**
 * Names alike share their whole plain form or a surname, which an index writes first. Most pairs share neither, and comparing
 * them whole is slow. His wife signs with the owner, and his widow alone.
 */
export function partyMatcher(read: ReadParty): PartyMatcher {
  const standing = remembered((party: unknown) => {
    const names = [textOf(party), ...decedents(party, read)];
    return { names, ...endsOf(names, read) };
  });
  const likeNames = (a: string, b: string) => ["same", "close"].includes(nameLikeness(a, b, read));
  return {
    standsFor: (party) => standing(party).names,
    likeNames,
    alike(a, b) {
      const [one, other] = [standing(a), standing(b)];
      if (!hasSurnameOf(one, other) && !hasSurnameOf(other, one)) return false;
      return (
        one.names.some((name) => other.names.some((of) => likeNames(name, of))) || isOwners(a, b) || isOwners(b, a)
      );
    },
  };
}

interface Ends {
  /** How each person's name begins. */
  first: string[];
  /** What may be their surname, and each name whole in plain form. */
  last: string[];
}

function endsOf(names: readonly string[], read: ReadParty): Ends {
  const ends = names.flatMap((name) => {
    const isGiven = (first: string) => isMixed(name) && isFirstName(first);
    return read(name).words.flatMap((people) =>
      people.map(({ first, last }) => ({ first, last: last && isGiven(first) ? [last] : [first, last] })),
    );
  });
  return {
    first: ends.map(({ first }) => first),
    last: [...names.map((name) => `=${read(name).plain}`), ...ends.flatMap(({ last }) => last).filter(Boolean)],
  };
}

const hasSurnameOf = (one: Ends, { first, last }: Ends) =>
  one.last.some((name) => last.includes(name) || first.includes(name));
