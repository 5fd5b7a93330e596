/** Who holds land for life, and who takes it after them, as a party's text says it. */

export interface LifeEstate {
  holders: string;
  /** Empty where nobody is named. */
  remainder: string;
}

const FOR_LIFE = "life (?:tenant|est(?:ate)?|interest|use)|l/e|le|for life";
const WAYS = [
  // "Ann Day for life, remainder to Cal Fox", "Ann Day (for life), then Cal Fox"
  "(?<holders>.+?)[,;]? (?:(?:and|with|the) )*(?:remainder (?:over |in fee )?(?:to|in)|(?:then|thereafter)(?: to)?|(?:at|on|upon|after) (?:his|her|their) (?:death|decease) to) (?<remainder>.+)",
  // "Ann Day, life tenant, and Cal Fox, remainderman", "DAY ANN L/E; FOX CAL REM"
  `(?<holders>.+?)[ ,(]+(?:${FOR_LIFE})[ ,;)]+(?:and )?(?<remainder>.+?)[ ,(]+rem(?:ainder(?:man|men)?)?\\)?`,
  "(?<remainder>.+?),? subject to (?:a|the) life estate (?:in|of|to) (?<holders>.+)",
].map((way) => new RegExp(`^${way}$`, "i"));

/** "A life estate to Ann Day", "Ann Day for and during her natural life" */
const SAID_OF_HOLDERS =
  /^(?:an? )?life (?:estate|interest) (?:to|in) |,?\s*\(?\b(?:for|during) (?:(?:and|during|the term of|his|her|their|natural|joint) )*(?:life|lives|lifetime)\b\)?/gi;

export function lifeEstate(party: string): LifeEstate {
  if (!/\bli(?:fe|ves)|\brem(?:ainder|\b)/i.test(party)) return { holders: party, remainder: "" };
  const text = party.replace(/\s*\n\s*/g, "; ").replace(/\s+/g, " ");
  const { holders = party, remainder = "" } = WAYS.map((way) => way.exec(text)?.groups).find(Boolean) ?? {};
  return { holders: remainder ? holders.replace(SAID_OF_HOLDERS, "") : party, remainder };
}
