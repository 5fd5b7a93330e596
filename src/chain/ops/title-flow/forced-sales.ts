/**
 * Sales an owner didn't choose, and land that comes back from a public body. Registries list the parties of such
 * instruments in either order, so who lost the land has to be read from the names.
 */
import { instrumentOf } from "../../model/document";
import { sameName } from "../../model/parties/parties";
import {
  A_COLLECTOR,
  A_PUBLIC_BODY,
  A_SHERIFF,
  A_SPOUSE,
  A_WIDOW,
  inWords,
  PRIVATE,
} from "../../model/parties/party-words";
import { normWords, textOf } from "../../model/text";
import type { EventRecord } from "../../types";

const PUBLIC_BODY = inWords(
  `(?:${A_PUBLIC_BODY}|municipality|inhabitants)\\s+of|united states|treasurer|tax collector|collector of taxes|tax claim bureau|${A_SHERIFF}|commissioners?|master|referee|receiver|court of|clerk of (?:the )?court`,
);
/** "Elm Township", and a county followed by its state. */
const PUBLIC_SUFFIX = /\b(?:township|borough)\s*$|\bcounty,\s*(?:state of\s+)?[a-z][a-z .]+$/i;
const NOT_PUBLIC = inWords(PRIVATE);
/** Says what the body is; its "corporation" is no company. */
const BODY_DESCRIPTOR = /(?:,\s*)?(?:a|the)\s+(?:body politic|municipal corporation|political subdivision)\b.*$/is;
const BARE_COUNTY = /\bcounty\s*$/i;

const TAX_ACQUIRED = new RegExp(
  `tax|forfeit|acquired|municipal quitclaim|municipal deed|${A_COLLECTOR}(?:'s)? deed`,
  "i",
);
const LIEN_TAKING = /\blien\b/i;
const UNDOES = /waiv|discharg|releas|satisf|redempt|redeem|reconvey|cancel|vacat|rescind|rescission|abandon/i;
const FORCED_SALE = new RegExp(
  `foreclos|tax lien|tax deed|tax sale|tax collector|tax title|commissioner'?s deed|\\b(?:execution|levy|${A_SHERIFF})\\b`,
  "i",
);

export function forcedSale(event: EventRecord | null | undefined): boolean {
  if (!event) return false;
  const type = instrumentType(event);
  if (UNDOES.test(type)) return false;
  return event.kind === "foreclosure" || event.kind === "tax" || FORCED_SALE.test(type);
}

/** Whether the owner the land comes from stands as the grantee, and nobody speaks for them as the grantor. */
export function swappedParties(event: EventRecord | null | undefined, vested: unknown): boolean {
  if (!event?.grantor || !event.grantee || !vested) return false;
  const owners = partyNames(vested);
  if (owners.length === 0) return false;
  if (publicGrantor(event)) {
    const type = instrumentType(event);
    if (!LIEN_TAKING.test(type) || UNDOES.test(type)) return false;
  }
  const grantors = partyNames(event.grantor);
  const grantorWords = ` ${normWords(event.grantor)} `;
  const speaksFor = (owner: string) => {
    const words = normWords(owner);
    return grantors.some((name) => sameName(name, owner)) || (words !== "" && grantorWords.includes(` ${words} `));
  };
  return allTake(owners, event) && !owners.some(speaksFor);
}

/** Whether a public body conveys to the very owner the land came from: it must have taken it from them first. */
export function backFromPublic(event: EventRecord | null | undefined, vested: unknown): boolean {
  if (!event?.grantor || !event.grantee || !vested || !publicGrantor(event)) return false;
  const type = instrumentType(event);
  if (UNDOES.test(type) || LIEN_TAKING.test(type)) return false;
  if (!forcedSale(event) && !TAX_ACQUIRED.test(type)) return false;
  const owners = partyNames(vested);
  return owners.length > 0 && allTake(owners, event);
}

const CO_OWNERS = /(?:,\s*)?(?:\bas\s+)?(?:husband and wife|joint tenants?|tenants in common)\b.*$/is;
const SWAP_ROLE = new RegExp(
  `^(?:(?:his |her )?${A_SPOUSE}|husband and wife|${A_WIDOW}|survivor|single|unmarried|jr\\.?|sr\\.?|individually)$`,
  "i",
);

/** The names in a party text. A comma parts none: an index writes the surname first, with a comma. */
export function partyNames(text: unknown): string[] {
  return textOf(text)
    .replace(CO_OWNERS, "")
    .split(/[;&]|\band\b/i)
    .map((name) => name.trim())
    .filter((name) => name && !SWAP_ROLE.test(name));
}

function allTake(owners: readonly string[], event: EventRecord): boolean {
  const grantees = partyNames(event.grantee);
  return owners.every((owner) => grantees.some((name) => sameName(name, owner)));
}

function publicGrantor(event: EventRecord): boolean {
  const grantor = textOf(event.grantor);
  const body = grantor.replace(BODY_DESCRIPTOR, "").trim();
  if (!NOT_PUBLIC.test(body) && (PUBLIC_BODY.test(body) || PUBLIC_SUFFIX.test(body))) return true;
  // "Kent County" may be a person's surname and a place: only a tax instrument tells.
  if (!BARE_COUNTY.test(grantor) || NOT_PUBLIC.test(grantor)) return false;
  return event.kind === "tax" || TAX_ACQUIRED.test(instrumentType(event));
}

function instrumentType(event: EventRecord): string {
  return textOf(instrumentOf(event).type) || textOf(event.type);
}
