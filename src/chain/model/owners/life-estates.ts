/** Deeds by which an owner gives the land away and keeps it for life, as parents do for their children. */
import type { EventRecord } from "../../types";
import { instrumentOf } from "../document";
import { lifeEstate } from "../parties/named-persons";
import { textOf } from "../text";

/** "Reserving to the grantor the use of the house for and during her natural life" */
const KEPT =
  /\b(?:reserv|retain)\w*[^.;]{0,150}?\b(?:life[\s-]+(?:estate|use|interest|tenancy)|(?:for|during)\s+(?:[a-z]+\s+){0,5}?(?:life|lives|lifetime)\b)/i;
/** Also as an index has it: "DEED, LE". */
const LIFE_ESTATE_DEED = /\blife[\s-]+est/i;
const SHORT = /\bLE\b/;

export function isKeptForLife(event: EventRecord): boolean {
  const type = textOf(instrumentOf(event).type);
  return LIFE_ESTATE_DEED.test(type) || SHORT.test(type) || KEPT.test(type) || KEPT.test(textOf(event.description));
}

/** Who holds the land by such a deed: "Ann Day, for life, remainder to Cal Day". */
export function holdersForLife(event: EventRecord): string {
  const [grantor, grantee] = [textOf(event.grantor), textOf(event.grantee)];
  // An index may list who keeps it on both sides.
  const isSaid = !grantor || grantee.includes(grantor) || lifeEstate(grantee).remainder !== "";
  return isSaid ? grantee : `${grantor}, for life, remainder to ${grantee}`;
}
