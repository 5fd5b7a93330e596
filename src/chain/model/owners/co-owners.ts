/** One of several owners sells, where no shares are listed: the others keep theirs. */
import { isRecord } from "../../../base";
import type { EventRecord } from "../../types";
import { AND_OTHERS, lifeEstate } from "../parties/named-persons";
import type { ReadSigner, Signer } from "../parties/signer";
import { isNamedIn, isWithin, signingOf } from "../parties/signing";
import { list, textOf } from "../text";
import type { Held } from "./holders";
import { effectOf } from "./instrument-types";
import type { Lot, Passing } from "./passing-terms";
import { typeInWords } from "./short-forms";
import { isInShares, tenancyOf } from "./tenancy";
import { FOR_THE_DEAD, signsIn } from "./who-died";
import { namedTogether, peopleIn } from "./written-names";

const WIDOWED = /\b(?:widow|surviv)/i;

/** Null where it isn't known whether the others have died, or sold to the seller by a deed that is yet to be found. */
export function passingBeside(deed: EventRecord, held: Held, lot: Lot, read: ReadSigner): Passing | null {
  const [grantor, grantee] = [read(deed.grantor), read(deed.grantee)];
  // A widow sells what both had, and "Jim Ott et al." what all had.
  if (
    WIDOWED.test(grantor.text) ||
    AND_OTHERS.test(grantor.text) ||
    read(held.name).trust ||
    lifeEstate(held.name).remainder
  )
    return null;
  const owners = peopleIn(held.name, read);
  const left = owners.filter(({ signer }) => !signingOf(grantor, signer) && !isNamedIn(signer, grantor.spokenFor));
  if (left.length === 0 || left.length === owners.length) return null;
  const listed = list(deed.shares).map((share) => read(isRecord(share) ? share.name : ""));
  if (listed.length > 1) {
    const isListed = left.every(({ signer }) => listed.some((holder) => isWithin(signer, holder)));
    return { passes: true, from: [held], doubted: !isListed };
  }
  const names = (of: typeof left) => of.map(({ name }) => name);
  const tenancy = tenancyOf(held);
  const isDeath = effectOf(deed) === "death";
  const signsLater = (signer: Signer) => signsIn(lot.later(), signer, read);
  const leftSignLater = () => left.some(({ signer }) => signsLater(signer));
  // An estate has nothing of what went to the survivor, nor have the heirs.
  if ((FOR_THE_DEAD.test(grantor.text) || isDeath) && tenancy === "survivors") {
    // Unless the others had died before, by no paper of the lot.
    if (isDeath && signsLater(grantee) && !leftSignLater()) return null;
    const isTheirs = left.some(({ signer }) => isWithin(signer, grantee));
    return { passes: true, from: [held], doubted: !isTheirs, taker: namedTogether(names(left)) };
  }
  // Who sells as the executor sells for all heirs.
  if (tenancy === "heirs" && FOR_THE_DEAD.test(`${grantor.text} ${typeInWords(deed)}`)) return null;
  if (!isInShares(tenancy) && !leftSignLater()) return null;
  const others = left.filter(({ signer }) => !isWithin(signer, grantee));
  // Heirs mostly sell together: another deed may be yet to be found.
  const doubted = tenancy === "heirs" && !others.every(({ signer }) => signsLater(signer));
  return { passes: true, from: [held], doubted, taker: namedTogether([textOf(deed.grantee), ...names(others)]) };
}
