/** An owner's "Release": a deed to whoever takes the land, or the end of their loan where an index lists the borrower first. */
import type { EventRecord } from "../../types";
import type { ReadSigner, Signer } from "../parties/signer";
import { isIncorporated, personsOf, signingOf } from "../parties/signing";
import { effectOf, movesLand } from "./instrument-types";
import type { Lot } from "./passing-terms";
import { typeInWords } from "./short-forms";

const LOAN =
  /^(?!.*(?:assign|subord|modif|extens|amend)).*\b(?:mortgage|deed of trust|trust deed|security deed|secure debt|line of credit)/i;
const ENDS_ONE = /releas|satisf|discharg|reconvey|cancel/i;
const IS_DEED = /quit|release deed/i;
const LENDER = /\b(?:bank|bk|bancorp|mortgage|mtg|mers|loans?|lending|savings|svgs|credit union|financial|finance)\b/i;
/** What they took, they pass on by a "Release" too. */
const OWES_NOBODY = /\b(?:town|city|village|county|state|commonwealth|bank)\b/i;

/** "lender's": a firm that lent to the owners. "asks": it may be a sale as well, or the loan was sold. Null where it ends none. */
export function loanEndedBy(deed: EventRecord, lot: Lot, read: ReadSigner): "lender's" | "asks" | null {
  const type = typeInWords(deed);
  if (!/releas/i.test(type) || IS_DEED.test(type)) return null;
  const [grantor, grantee] = [read(deed.grantor), read(deed.grantee)];
  const isOwner = (party: Signer) => lot.holders.some(({ name }) => signingOf(party, read(name)));
  if (!isOwner(grantor) || isOwner(grantee) || OWES_NOBODY.test(grantor.text)) return null;
  // Who then releases the land to others has had it.
  const next = lot.later().find(({ src }) => effectOf(src) === "releases" || movesLand(src))?.src;
  const isPassedOn = next && signingOf(read(next.grantor), grantee) === "named" && !isOwner(read(next.grantee));
  if (isPassedOn) return null;
  const lenders = lendersTo(lot, read);
  const hasLent = lenders.some((lender) => personsOf(grantee).every((person) => signingOf(person, lender)));
  // People buy land by a "Release" too, with a mortgage on it.
  const isFirm = LENDER.test(grantee.text) || (lenders.length > 0 && isIncorporated(grantee));
  if (hasLent) return isFirm ? "lender's" : "asks";
  return isFirm ? "asks" : null;
}

/** Whom the owners owe a loan that no later paper has ended. */
function lendersTo({ holders, earlier }: Lot, read: ReadSigner): Signer[] {
  const since = Math.min(...holders.map(({ event }) => event.seq));
  const lenders: Signer[] = [];
  const paid: Signer[] = [];
  for (const { src, seq } of earlier()) {
    if (seq <= since) break;
    const type = typeInWords(src);
    if (ENDS_ONE.test(type)) paid.push(read(src.grantor));
    else if (LOAN.test(type)) {
      const lender = read(src.grantee);
      const at = paid.findIndex((party) => signingOf(party, lender));
      if (at < 0) lenders.push(lender);
      else paid.splice(at, 1);
    }
  }
  // Who bought a loan is paid in place of its lender.
  return lenders.length > paid.length ? lenders : [];
}
