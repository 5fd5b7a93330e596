/** Who holds land for life, and who takes it after them, as a party's text says it. */

export interface LifeEstate {
  holders: string;
  /** Empty where nobody is named. */
  remainder: string;
}

const FOR_LIFE = "life (?:ten(?:ant)?|est(?:ate)?|interest|use)|l/e|le|lt|for life";
/** "Then to", "after her death to", "upon her death or remarriage, then to" */
const THEN = "(?:then|thereafter)(?: to)?";
const AFTER_THEM = `(?:at|on|upon|after) (?:his|her|their) (?:death|decease|re-?marriage)(?: or (?:re-?)?marriage)?,? (?:to|${THEN})`;
const WAYS = [
  // "Ann Day for life, remainder to Cal Fox", "Ann Day (for life), then Cal Fox"
  `(?<holders>.+?)[,;]? (?:(?:and|with|the|then) )*(?:remainder (?:over |in fee )?(?:to|in)|${AFTER_THEM}|${THEN}) (?<remainder>.+)`,
  // "Ann Day, life tenant, and Cal Fox, remainderman", "DAY ANN L/E; FOX CAL REM"
  `(?<holders>.+?)[ ,(]+(?:${FOR_LIFE})[ ,;)]+(?:and )?(?<remainder>.+?)[ ,(]+rem(?:ainder(?:man|men)?)?\\)?`,
  "(?<remainder>.+?),? subject to (?:a|the) life estate (?:in|of|to) (?<holders>.+)",
].map((way) => new RegExp(`^${way}$`, "i"));

/** "A life estate to Ann Day", "Ann Day for and during her natural life", "his wife Ann so long as she remains his widow" */
const SAID_OF_HOLDERS =
  /^(?:an? )?life (?:estate|interest) (?:to|in) |,?\s*\(?\b(?:for|during) (?:(?:and|during|the term of|his|her|their|natural|joint) )*(?:life|lives|lifetime|widowhood)\b\)?|,?\s*\b(?:so|as) long as s?he (?:remains|is|lives)\b.*/gi;

/** "Ann Day for life", "DAY ANN LIFE TENANT": who takes it then isn't said. */
export const isOnlyForLife = (party: string): boolean =>
  ONLY_FOR_LIFE.test(party) && !KEPT_BY_ANOTHER.test(party) && lifeEstate(party).remainder === "";

/** But not "Friends for Life Inc." or "Ben Day, he to support his mother for life" */
const ONLY_FOR_LIFE =
  /^[^,]+,? (?:for|during) (?:(?:and|during|the term of|his|her|their|natural|joint) )*(?:life|lifetime|widowhood)\W*$|\blife (?:est(?:ate)?|tenant)\W*$/i;
const KEPT_BY_ANOTHER = /\b(?:subj\w*|reserv\w*|retain\w*)\b/i;

const MAY_BE_ONE = /\bli(?:fe|ves)|\brem(?:ainder|\b)|\b(?:death|decease|widowhood|remains)\b/i;

/** "For their joint lives, and upon the death of either, then to the survivor": they are joint tenants. */
const TO_SURVIVOR = /\b(?:remainder|then) (?:over )?to the (?:last )?survivor\b/i;

export function lifeEstate(party: string): LifeEstate {
  if (!MAY_BE_ONE.test(party) || TO_SURVIVOR.test(party)) return { holders: party, remainder: "" };
  const text = party.replace(/\s*\n\s*/g, "; ").replace(/\s+/g, " ");
  const { holders = party, remainder = "" } = WAYS.map((way) => way.exec(text)?.groups).find(Boolean) ?? {};
  return { holders: remainder ? holders.replace(SAID_OF_HOLDERS, "") : party, remainder };
}
