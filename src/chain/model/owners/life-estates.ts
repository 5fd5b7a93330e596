/** Land that somebody keeps for as long as they live, and that is another's after them. */
import type { EventRecord } from "../../types";
import { instrumentOf } from "../document";
import { lifeEstate } from "../parties/named-persons";
import type { ReadSigner } from "../parties/signer";
import { isNamedIn, isWithin } from "../parties/signing";
import { textOf } from "../text";
import type { Held } from "./holders";
import { namedTogether, peopleIn } from "./written-names";

export const holdsForLife = (life: string, remainder: string): string => `${life}, for life, remainder to ${remainder}`;

const FOR_LIFE = "life\\s*(?:est\\w*|use|lease|tenan\\w+|interest|occupancy)";
const KEPT = new RegExp(
  `\\b(?:reserv\\w*|retain\\w*|subj\\w*\\.? to|except\\w*|sav(?:e|ing)|with|w\\/)[^.;]*?${FOR_LIFE}\\b|\\b(?:reserv|retain)[^.;]*?\\b(?:for|during)\\s+(?:[a-z]+\\s+){0,6}?(?:life|lives|lifetime)\\b`,
  "i",
);
const ENDED = /\b(?:terminat|extinguish|expire|releas|deceased|died|ended|now merged|free (?:of|from))/i;
const IN_TYPE = new RegExp(`\\b${FOR_LIFE}\\b`, "i");
/** "DEED, LE" */
const SHORT = /\bLE\b/;
const NOT_KEPT = /releas|terminat|relinquish|assign|extinguish|surrender/i;
const AFTER_GRANTEE = /[,;]?\s*\(?\b(?:subj\w*\.? to|reserving|retaining)\b.*$/is;

/** The owners from then on, where a deed leaves its grantor, or whoever had it before, the land for life; else empty. */
export function keptForLife(deed: EventRecord, owners: readonly Held[], read: ReadSigner): string {
  const [type, grantee, description] = [instrumentOf(deed).type, deed.grantee, deed.description].map(textOf);
  const words = [grantee!, ...sentences(description!)].find((text) => KEPT.test(text) && !ENDED.test(text));
  if (words === undefined && (!(IN_TYPE.test(type!) || SHORT.test(type!)) || NOT_KEPT.test(type!))) return "";
  if (lifeEstate(grantee!).remainder) return "";
  // Whoever has it for life already keeps it, and else the grantor.
  const before = owners.length === 1 ? lifeEstate(owners[0]!.name) : null;
  const grantors = peopleIn(textOf(deed.grantor), read);
  const tenants = before?.remainder ? peopleIn(before.holders, read) : grantors;
  const named = [...tenants, ...grantors].filter(({ signer }) => isNamedIn(signer, words ?? ""));
  const life = named.length > 0 ? named : tenants;
  const children = grantee!.replace(AFTER_GRANTEE, "");
  // An index may list who keeps it on both sides.
  const takers = peopleIn(children, read);
  const others = takers.filter(({ signer }) => !life.some((one) => isWithin(one.signer, signer)));
  const remainder = others.length < takers.length ? namedTogether(others.map(({ name }) => name)) : children;
  return remainder && holdsForLife(namedTogether([...new Set(life.map(({ name }) => name))]), remainder);
}

const sentences = (text: string) => (/life/i.test(text) ? text.split(/[.;]\s/) : []);
