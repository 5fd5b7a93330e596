/** Which parties of a chain may be one owner: by name, or by whom they convey and take for. */

import { textOf } from "../text";
import { decedents } from "./families";
import { nameLikeness, type ReadParty } from "./parties";

export interface PartyMatcher {
  /** The party and the people it stands for. */
  standsFor(party: unknown): readonly string[];
  /** Whether two names are the same or close. */
  likeNames(a: string, b: string): boolean;
  alike(a: unknown, b: unknown): boolean;
}

interface Standing {
  names: readonly string[];
  keys: ReadonlySet<string>;
}

/** Names alike share their whole plain form or a surname. Most pairs share neither, and comparing them whole is slow. */
export function partyMatcher(read: ReadParty): PartyMatcher {
  const known = new Map<string, Standing>();
  const standing = (party: unknown) => {
    const text = textOf(party);
    let found = known.get(text);
    if (!found) {
      const names = [text, ...decedents(text, read)];
      known.set(text, (found = { names, keys: new Set(names.flatMap((name) => nameKeys(name, read))) }));
    }
    return found;
  };
  const likeNames = (a: string, b: string) => {
    const likeness = nameLikeness(a, b, read);
    return likeness === "same" || likeness === "close";
  };
  return {
    standsFor: (party) => standing(party).names,
    likeNames,
    alike(a, b) {
      const [one, other] = [standing(a), standing(b)];
      if (!shareKey(one.keys, other.keys)) return false;
      return one.names.some((name) => other.names.some((of) => likeNames(name, of)));
    },
  };
}

function shareKey(keys: ReadonlySet<string>, others: ReadonlySet<string>): boolean {
  for (const key of keys) if (others.has(key)) return true;
  return false;
}

/** The whole name in plain form, and each person's surname. */
function nameKeys(name: string, read: ReadParty): string[] {
  const { plain, words } = read(name);
  return [`=${plain}`, ...words.flatMap((names) => names.map(({ last, first }) => last || first))];
}
