/**
 * Papers that only tell of a death: a death certificate, a survivor's affidavit. Whoever reports it gets nothing by it. The
 * land goes to those who held it with the dead, to whom an older deed promised it, or stays with the dead owner's estate.
 */
import type { EventRecord } from "../../types";
import { lifeEstate } from "../parties/named-persons";
import { NAMELESS, type ReadSigner } from "../parties/signer";
import { isWithin, signingOf } from "../parties/signing";
import { list, textOf } from "../text";
import type { Held } from "./holders";
import { effectOf } from "./instrument-types";
import { holdsForLife } from "./life-estates";
import { isSomebody, type Lot, NOTHING, type Passing } from "./passing-terms";
import { typeInWords } from "./short-forms";
import { isInShares, tenancyOf } from "./tenancy";
import { DEAD, type Owner, tellsOfSurvivor, whoDied } from "./who-died";
import { areKin, namedTogether, peopleIn } from "./written-names";

/** Whether a paper on somebody's death leaves open who takes the land. */
export function onlyTellsOfDeath(deed: EventRecord, read: ReadSigner): boolean {
  if (list(deed.shares).length > 1) return false;
  const grantee = read(deed.grantee);
  return isDeathReport(deed) || !isSomebody(grantee) || isWithin(grantee, read(deed.grantor));
}

/** By its type, unlike what a probate court says of the heirs. */
export function isDeathReport(deed: EventRecord): boolean {
  const type = typeInWords(deed);
  return REPORT.test(type) && !NAMES_HEIRS.test(type);
}

const REPORT = /death|deceased|surviv|joint tenan|decedent'?s?'? interest|terminat\w* .*life estate/i;
const NAMES_HEIRS = /heir|intesta|descent|distribut|probate|deed/i;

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
  const heirs = isDeathReport(deed) ? [] : listedBeside(deed, owners, read);
  if (heirs.length > 0) {
    const isOwners = ({ signer }: Owner) =>
      signingOf(read(deed.grantor), signer) || signingOf(read(deed.grantee), signer);
    return { passes: true, from: lot.holders, doubted: !owners.some(isOwners), taker: namedTogether(heirs) };
  }
  const dead = whoDied(deed, owners, lot, read);
  if (dead === null)
    return owners.some(({ held }) => mayGoToOthers(held, read)) ? { ...NOTHING, unclear: "dead" } : NOTHING;
  const [first] = dead;
  if (!first || dead.some(({ held }) => held !== first.held)) return NOTHING;
  return passingOn(first.held, dead, owners, deed, lot, read);
}

/** An index may list the heirs with the dead, and all of them on both sides. */
const listedBeside = ({ grantee }: EventRecord, owners: readonly Owner[], read: ReadSigner) =>
  textOf(grantee)
    .split(/\s*;\s*/)
    .filter((party) => isSomebody(read(party)) && !DEAD.test(party))
    .filter((party) => !owners.some(({ signer }) => signingOf(read(party), signer)));

const mayGoToOthers = (held: Held, read: ReadSigner) => !isInShares(tenancyOf(held)) && !read(held.name).trust;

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
  if (trust || /trustee/i.test(typeInWords(deed))) return NOTHING;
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

/** To whom the dead gave the land by a deed for after their death, unless they took that back. */
function promisedTo(dead: readonly Owner[], held: Held, lot: Lot, read: ReadSigner): string {
  for (const { src, holding, lane } of lot.earlier()) {
    const isTheirs = () => dead.some(({ signer }) => signingOf(read(src.grantor), signer) !== "");
    if (/revo[ck](?!able)|\brvk|rescind|rescission|cancel/i.test(typeInWords(src)) && isForDeath(src) && isTheirs())
      return "";
    if (effectOf(src) === "at death" && isTheirs()) return withoutGiver(src, read);
    // What they gave before they had the land themselves is void.
    if (!holding && lane === held.lane) return "";
  }
  return "";
}

const FOR_LIFE = /\blife (?:est|ten|int|use)|\bfor (?:\w+ )?life\b|\bl\/e\b/i;

/** "LONG ADA LIFE ESTATE; LONG BEN": who kept the land for life may be listed too, and has it no more. */
function withoutGiver({ grantor, grantee }: EventRecord, read: ReadSigner): string {
  const giver = read(grantor);
  const isGiver = (taker: string) =>
    (FOR_LIFE.test(taker) && signingOf(read(taker), giver) !== "") ||
    read(taker.replace(/\s+(?:le|life)$/i, "")).plain() === giver.plain();
  const takers = textOf(grantee).split(/\s*;\s*/);
  return takers.length > 1 ? takers.filter((taker) => !isGiver(taker)).join("; ") : takers[0]!;
}

const isForDeath = (deed: EventRecord) =>
  /death|\bt\.?o\.?d\b|beneficiary|lady ?bird|enhanced/i.test(typeInWords(deed));
