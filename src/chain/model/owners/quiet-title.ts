/** A court's judgment on whose land it is. Some indexes list the winner first, and others the loser. */
import type { EventRecord } from "../../types";
import { instrumentOf } from "../document";
import type { ReadSigner } from "../parties/signer";
import { isWithin, signingOf } from "../parties/signing";
import { textOf } from "../text";
import { isSomebody, type Lot, NOTHING, type Passing } from "./passing-terms";
import { signsIn } from "./who-died";

/** Who was asked about it, and wrote "deed" into its type, has answered. */
export const quietsTitle = (deed: EventRecord): boolean =>
  /^(?!.*\bdeed\b).*\bquiet\w*\s+(?:of\s+)?(?:the\s+)?title/i.test(textOf(instrumentOf(deed).type));

/** "All persons claiming any interest", "Unknown heirs of Zed Roe": nobody who could win. */
const ANYBODY = /\b(?:unknown|all (?:other )?persons?|whom it may concern|claim\w*|heirs|devisees|et al)\b/i;

/** Null where the grantee wins, as in any deed. */
export function passingByCourt(deed: EventRecord, lot: Lot, read: ReadSigner): Passing | null {
  const [grantor, grantee] = [read(deed.grantor), read(deed.grantee)];
  const holds = (party: typeof grantor) => lot.holders.some(({ name }) => signingOf(party, read(name)) === "named");
  const isKnown = (party: typeof grantor) => signsIn(lot.later(), party, read);
  const wins = !isSomebody(grantee) || ANYBODY.test(grantee.text) || (isKnown(grantor) && !isKnown(grantee));
  if (wins && isSomebody(grantor)) {
    if (holds(grantor)) return NOTHING;
    const isTheirs = lot.holders.every(({ name }) => isWithin(read(name), grantee));
    return { passes: true, from: lot.holders, doubted: !isTheirs, taker: textOf(deed.grantor) };
  }
  const isOwners = holds(grantee);
  if (holds(grantor) === isOwners || (isKnown(grantee) && !isKnown(grantor))) return isOwners ? NOTHING : null;
  // An owner clears the title of those who had the land before. Nobody knows how a stranger fared.
  const other = isOwners ? grantor : grantee;
  const isOld = ANYBODY.test(other.text) || signsIn(lot.earlier(), other, read);
  return isOld ? NOTHING : { ...NOTHING, unclear: "deed" };
}
