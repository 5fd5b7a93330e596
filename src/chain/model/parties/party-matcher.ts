/** Which parties of a chain may be one owner: by name, or by whom they convey and take for. */

import { remembered } from "../groups";
import { textOf } from "../text";
import { decedents } from "./families";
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
    return { names, keys: names.flatMap((name) => nameKeys(name, read)) };
  });
  const likeNames = (a: string, b: string) => ["same", "close"].includes(nameLikeness(a, b, read));
  return {
    standsFor: (party) => standing(party).names,
    likeNames,
    alike(a, b) {
      const [one, other] = [standing(a), standing(b)];
      if (!one.keys.some((key) => other.keys.includes(key))) return false;
      return (
        one.names.some((name) => other.names.some((of) => likeNames(name, of))) || isOwners(a, b) || isOwners(b, a)
      );
    },
  };
}

/** The whole name in plain form, and how each person's begins and ends. */
function nameKeys(name: string, read: ReadParty): string[] {
  const { plain, words } = read(name);
  return [`=${plain}`, ...words.flatMap((names) => names.flatMap(({ first, last }) => [first, last || first]))];
}
