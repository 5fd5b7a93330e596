/** The people of a party one by one, each under the name that the instrument gives them. */
import { together } from "../../../base";
import { writtenOut } from "../parties/index-words";
import { surnameOf } from "../parties/name-forms";
import type { ReadSigner, Signer } from "../parties/signer";
import { personsOf } from "../parties/signing";

export interface Person {
  /** "DAY BEN & ANN" names "DAY BEN" and "ANN DAY". */
  name: string;
  signer: Signer;
}

export function peopleIn(party: string, read: ReadSigner): Person[] {
  return personsOf(read(party)).map((signer) => ({
    signer,
    // Finding it takes a while, and mostly nobody asks.
    get name() {
      return asWritten(signer, writtenOut(party));
    },
  }));
}

/** Whether two people may be of one family: an index puts its name first. */
export const areKin = ({ signer }: Person, { signer: other }: Person): boolean => {
  const families = (of: Signer) => (of.people[0] ?? []).filter((name) => name.includes(" ")).map(surnameOf);
  return families(signer).some((name) => families(other).includes(name));
};

/** As one party again: "Ann Day, Cal Day and Max Orr", and in an index's way "DAY ANN; DAY CAL". */
export const namedTogether = (names: readonly string[]): string =>
  names.some((name) => /[,;]/.test(name)) || !/[a-z]/.test(names.join()) ? names.join("; ") : together([...names]);

function asWritten({ people }: Signer, party: string): string {
  const known = people[0] ?? [];
  const whole = known.filter((name) => name.includes(" "));
  const names = whole.length > 0 ? whole : known;
  const plain = inPlainLetters(party);
  for (const name of [...names].sort((a, b) => b.length - a.length)) {
    const words = name.split(" ");
    for (const order of [words, [words.at(-1)!, ...words.slice(0, -1)]]) {
      const found = new RegExp(`(?<![a-z0-9])${order.join("[^a-z0-9&;]+")}(?![a-z0-9])`).exec(plain);
      if (found) return party.slice(found.index, found.index + found[0].length);
    }
  }
  const full = names[0] ?? party;
  return /[a-z]/.test(party) ? full.replace(/\b[a-z]/g, (letter) => letter.toUpperCase()) : full.toUpperCase();
}

/** Letter for letter, so that places in it are places in the text. */
const inPlainLetters = (text: string) =>
  text.replace(/[^\0-\x7f]/g, (letter) => letter.normalize("NFD")[0]!).toLowerCase();
