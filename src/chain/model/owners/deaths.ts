/**
 * Papers that only tell of a death: a death certificate, a survivor's affidavit. Whoever reports it gets nothing by it. The
 * land goes to those who held it with the dead, to whom an older deed promised it, or stays with the dead owner's estate.
 */
import type { EventNode, EventRecord } from "../../types";
import { instrumentOf } from "../document";
import { lifeEstate } from "../parties/named-persons";
import { isNamedIn, isWithin, NAMELESS, type ReadSigner, type Signer, signingOf } from "../parties/signing";
import { list, textOf } from "../text";
import type { Held } from "./holders";
import { effectOf } from "./instrument-types";
import { holdsForLife } from "./life-estates";
import { isSomebody, type Lot, mayName, NOTHING, type Passing } from "./passing-terms";
import { isInShares, tenancyOf } from "./tenancy";
import { areKin, namedTogether, type Person, peopleIn } from "./written-names";

/** Whether a paper on somebody's death leaves open who takes the land. */
export function onlyTellsOfDeath(deed: EventRecord, read: ReadSigner): boolean {
  if (list(deed.shares).length > 1) return false;
  const grantee = read(deed.grantee);
  return isDeathReport(deed) || !isSomebody(grantee) || isWithin(grantee, read(deed.grantor));
}

/** By its type, unlike what a probate court says of the heirs. */
export function isDeathReport(deed: EventRecord): boolean {
  const type = typeOf(deed);
  return REPORT.test(type) && !NAMES_HEIRS.test(type);
}

const REPORT = /death|surviv|joint tenan|decedent'?s?'? interest/i;
const NAMES_HEIRS = /heir|intesta|descent|distribut|probate|deed/i;

/** One of the owners, or one who holds for life. */
interface Owner extends Person {
  held: Held;
}

export function passingAtDeath(deed: EventRecord, lot: Lot, read: ReadSigner): Passing {
  const holders = lot.holders.filter(({ name }) => name);
  if (holders.length === 0) {
    // The first paper known of a lot may be a widow's affidavit that she has it all.
    const isSurvivor = tellsOfSurvivor(deed) && isSomebody(read(deed.grantee));
    return isSurvivor ? { passes: true, from: lot.holders, doubted: false } : NOTHING;
  }
  const owners = holders.flatMap((held): Owner[] =>
    peopleIn(lifeEstate(held.name).holders, read).map((person) => ({ ...person, held })),
  );
  const dead = whoDied(deed, owners, lot, read);
  if (dead === null) return owners.some(({ held }) => mayGoToOthers(held)) ? { ...NOTHING, unclear: "dead" } : NOTHING;
  const [first] = dead;
  if (!first || dead.some(({ held }) => held !== first.held)) return NOTHING;
  return passingOn(first.held, dead, owners, deed, lot, read);
}

const mayGoToOthers = (held: Held) => !isInShares(tenancyOf(held));

function passingOn(
  held: Held,
  dead: readonly Owner[],
  owners: readonly Owner[],
  deed: EventRecord,
  lot: Lot,
  read: ReadSigner,
): Passing {
  const to = (taker: string): Passing => ({ passes: true, from: [held], doubted: false, taker });
  const { trust } = read(held.name);
  // One trustee follows another, and a trust without a name is known by them.
  if (trust === NAMELESS && read(deed.grantee).trust === NAMELESS) return to(textOf(deed.grantee));
  if (trust || /trustee/i.test(typeOf(deed))) return NOTHING;
  const { remainder } = lifeEstate(held.name);
  const beside = owners.filter((owner) => owner.held === held && !dead.includes(owner));
  const names = (of: readonly Owner[]) => namedTogether(of.map(({ name }) => name));
  if (remainder) return to(beside.length > 0 ? holdsForLife(names(beside), remainder) : remainder);

  const tenancy = tenancyOf(held);
  // Shares may be listed for joint tenants too.
  const isWith = (owner: Owner) => owner.held !== held && owner.held.lane?.start === held.lane?.start;
  const others = beside.length > 0 ? beside : tenancy === "survivors" ? owners.filter(isWith) : [];
  if (others.length > 0 && !isInShares(tenancy)) {
    if (tenancy === "survivors" || tellsOfSurvivor(deed))
      return to(others.length > 1 ? `${names(others)}, joint tenants` : names(others));
    // They may be husband and wife, or father and son.
    return others.some((owner) => dead.some((one) => areKin(owner, one)))
      ? { ...NOTHING, unclear: "tenancy" }
      : NOTHING;
  }
  const taker = others.length === 0 ? promisedTo(dead, held, lot, read) : "";
  return taker ? to(taker) : NOTHING;
}

/** None where it is none of the owners; null where it isn't said which of them. */
function whoDied(deed: EventRecord, owners: readonly Owner[], lot: Lot, read: ReadSigner): readonly Owner[] | null {
  const [grantor, grantee] = [read(deed.grantor), read(deed.grantee)];
  const called = owners.filter(
    ({ signer }) => isCalledDead(signer, grantor, read) || isCalledDead(signer, grantee, read),
  );
  if (called.length > 0) return called;
  const from = among(owners, grantor);
  const to = among(owners, grantee);
  const both = from.filter((owner) => to.includes(owner));
  const rest = owners.filter((owner) => !both.includes(owner));
  if (from.length === 0 && to.length === 0) return [];
  if (owners.length === 1) return owners;

  const isAffidavit = tellsOfSurvivor(deed);
  if (isAffidavit && both.length > 0) {
    const named = rest.filter((owner) => from.includes(owner) || to.includes(owner));
    if (named.length > 0) return named;
    if (rest.length === 1) return rest;
  } else if (isAffidavit && from.length === 0) {
    if (rest.length - to.length === 1) return rest.filter((owner) => !to.includes(owner));
  } else if (isAffidavit && to.length === 0 && !/death/i.test(typeOf(deed))) {
    // Either the dead owner or the survivor who signed it.
  } else if (both.length > 0 ? both.length === from.length && rest.length > 0 : from.length < owners.length) {
    return both.length > 0 ? both : from.length > 0 ? from : to.length < owners.length ? to : [];
  }
  const living = owners.filter(({ signer }) => signsIn(lot.later(), signer, read));
  return living.length > 0 && living.length < owners.length ? owners.filter((one) => !living.includes(one)) : null;
}

/** By their own names, and else by names like theirs. */
function among(owners: readonly Owner[], party: Signer): Owner[] {
  const signing = owners.map(({ signer }) => signingOf(party, signer));
  const named = owners.filter((_, at) => signing[at] === "named");
  return named.length > 0 ? named : owners.filter((_, at) => signing[at]);
}

const DEAD = /\b(?:the\s+)?(?:late|deceased|dec'?d|decedent|(?:estate|est)(?:\s+of)?)\b\.?/i;

const SURVIVED = /\b(?:widow|widower|surviv[a-z]*(?:\s+[a-z]+){0,2})\s+of\s+([^,;&]+)/i;

/** "Luis Soto, deceased", "Elsa Soto, widow of Luis Soto". */
function isCalledDead(owner: Signer, party: Signer, read: ReadSigner): boolean {
  if (isNamedIn(owner, SURVIVED.exec(party.text)?.[1] ?? "")) return true;
  if (!DEAD.test(party.text)) return false;
  return party.text
    .split(/[;&]|\band\b/i)
    .some((part) => DEAD.test(part) && signingOf(read(part.replace(DEAD, " ").trim()), owner) !== "");
}

/** Whether they sign one of some instruments for themselves. */
export function signsIn(events: Iterable<EventNode>, owner: Signer, read: ReadSigner): boolean {
  for (const { src } of events) {
    if (effectOf(src) !== "death" && mayName(src.grantor, owner) && !DEAD.test(textOf(src.grantor))) {
      if (signingOf(read(src.grantor), owner) === "named") return true;
    }
  }
  return false;
}

/** To whom the dead gave the land by a deed for after their death, unless they took that back. */
function promisedTo(dead: readonly Owner[], held: Held, lot: Lot, read: ReadSigner): string {
  for (const { src, holding, lane } of lot.earlier()) {
    const isTheirs = () => dead.some(({ signer }) => signingOf(read(src.grantor), signer) !== "");
    if (/revo[ck]|rescind|rescission|cancel/i.test(typeOf(src)) && isForDeath(src) && isTheirs()) return "";
    if (effectOf(src) === "at death" && isTheirs()) return textOf(src.grantee);
    // What they gave before they had the land themselves is void.
    if (!holding && lane === held.lane) return "";
  }
  return "";
}

const isForDeath = (deed: EventRecord) => /death|\bt\.?o\.?d\b|beneficiary|lady ?bird|enhanced/i.test(typeOf(deed));

/** Whether a survivor records that the land is theirs alone: an index may name them on both sides. */
const tellsOfSurvivor = (deed: EventRecord) => /surviv|joint tenan/i.test(typeOf(deed));

const typeOf = (deed: EventRecord) => textOf(instrumentOf(deed).type);
