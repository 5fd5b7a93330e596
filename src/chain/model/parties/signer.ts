/**
 * A party as one that signs, holds or takes land: who acts for themselves, who for the dead, and for which trust. An index
 * writes names its own way.
 */
import { textOf } from "../text";
import { decedents } from "./families";
import { writtenOut } from "./index-words";
import { namesOf } from "./name-forms";
import { lifeEstate, personsNamed } from "./named-persons";
import { isShortGivenName, partyForm, type ReadParty } from "./parties";
import { inShortForm } from "./party-words";
import { plainName } from "./people";

export interface Signer {
  text: string;
  /** The whole text in plain form: what only a comma or a "Company" tells apart is one. */
  plain(): string;
  /** Those who act for themselves, else the dead that it stands for: each under every name they go by. */
  people: readonly string[][];
  /** What follows "executor of", "widow of", "on execution against": it may name an owner. */
  spokenFor: string;
  /** The trust that it holds for; empty for none. */
  trust: string;
  /** "Ann Day, surviving joint tenant": whom isn't said. */
  survives: boolean;
  /** Who takes the land when those who hold it for life have died; empty for none. */
  remainder: string;
  /** "Ann Day, Trustee of the Day Trust, and Cal Fox": each on their own; empty where no trust is followed by others. */
  parts: readonly Signer[];
}

export type ReadSigner = (party: unknown) => Signer;

/** These give what is another's, and nothing of their own. */
const OFFICES =
  "executors?|executrix|administrat(?:ors?|rix)|personal representatives?|guardians?|conservators?|receivers?|sheriff|constable|marshal|commissioners?|master|referee|collector|treasurer|trustees?|attorneys?[- ]in[- ]fact(?= (?:for|of)\\b)|(?:president|manager|member|general partner)(?= of\\b)";
const FOR_ANOTHER = new RegExp(
  `\\b(?:(${OFFICES})|(?<!\\breal )estate|heirs?|devisees?|legatees?|widow|widower|surviving|survivors?|deceased|succession of|successor(?: by merger)? (?:to|of)|against|property of|mortgagee of|mortgage (?:from|by|given by)|next of kin|(?:only|sole|all (?:of )?the) (?:child(?:ren)?|issue))\\b`,
  "i",
);
const FOR_THEMSELVES = /\bindividually\b|\bfor (?:him|her|them)sel(?:f|ves)\b|\bin (?:his|her|their) own right\b/i;
/** A court's papers name who sued, and whose land it is. */
const VERSUS = /,? (?:vs?\.?|versus) (?=[A-Z])/;
const SURVIVES_SOMEBODY = /\bsurviv\w*(?:\s+[a-z]+)*\s+of\s+[A-Z]/;
const NO_NAME =
  /^(?:as|by|on|the|an?|his|her|their|its|said|late|last|successor|substitute|independent|surviving|co|duly|appointed|acting|sole|individually|for|himself|herself|themselves|in|own|right|and|\s)*$/;
/** A trust under a will or a mortgage has no name of its own. */
const TRUST =
  /\btrustees?,?\s+(?:of|for|under|u\/\w+)\s+(?:the\s+)?(?!(?:the\s+)?(?:last\s+)?will|estate|(?:a\s+)?(?:deed|mortgage|power))(.+)$/i;
/** A trust company is no trust. */
const NAMED_TRUST = /^(?:the\s+)?(.*\btrust)\b(?!\s+(?:co|company|corp|corporation|bank|association|and|&))/i;
const TRUST_DATE = /[,\s]+(?:u\/\w|dated|dtd|under|agreement|created|deceased)\b.*$/i;
const TRUST_AND_OTHERS = /^(.*\b(?:[Tt]rust|TRUST)\b.*?)[,;]?\s+(?:and|AND|&)\s+([A-Z].*)$/;
/** "Hal Fox, Trustee": of which trust isn't said. */
const TRUSTEE = /\btrustees?$/i;
export const NAMELESS = "?";

/** Reads parties and remembers them for as long as the reader is kept. */
export function signerReader(read: ReadParty): ReadSigner {
  const known = new Map<unknown, Signer>();
  return (party) => {
    let signer = known.get(party);
    if (!signer) known.set(party, (signer = signerOf(textOf(party), read)));
    return signer;
  };
}

/** Most parties are one person or a couple, and what else they may be takes a while to read. */
const PERSON = "([A-Z][a-z]{2,}) [A-Z]\\. [A-Z][a-z]{3,}";
const PLAIN_PEOPLE = new RegExp(`^${PERSON}(?: and ${PERSON}(?:, (?:husband and wife|as joint tenants))?)?$`);

function signerOf(written: string, read: ReadParty): Signer {
  const [, first, second = ""] = PLAIN_PEOPLE.exec(written) ?? [];
  if (first && !isShortGivenName(first) && !isShortGivenName(second)) {
    const people = written
      .split(",", 1)[0]!
      .split(" and ")
      .map((name) => [plainName(name)]);
    const plain = () => plainName(written);
    return { text: written, plain, people, spokenFor: "", trust: "", survives: false, remainder: "", parts: [] };
  }
  const text = writtenOut(written).replace(VERSUS, " against ");
  let known: string | undefined;
  const plain = () => (known ??= plainName(inShortForm(text)));
  const { remainder } = lifeEstate(text);
  const parts = (TRUST_AND_OTHERS.exec(text)?.slice(1) ?? []).map((part) => signerOf(part, read));
  const role = FOR_ANOTHER.exec(text);
  if (!role) {
    const trust = /\btrust\b/i.test(text) ? trustIn(NAMED_TRUST, text) : "";
    return {
      text: written,
      plain,
      people: peopleOf(text, read),
      spokenFor: "",
      trust,
      survives: false,
      remainder,
      parts,
    };
  }
  const tail = text.slice(role.index + role[0].length);
  // "Cal Day by his guardian, Ann Day" signs for himself.
  const signers = peopleOf(text.slice(0, role.index).replace(/,?\s+by\s+(?:his|her|their|its)\s*$/i, ""), read);
  const trust = trustIn(/\btrustees?\b/i.test(text) ? TRUST : NAMED_TRUST, text);
  // "Ann Day and Cal Day, Executor of …": Ann signs for herself. Of executors nobody does.
  const isOfficer = role[1] && !trust && /\b(?:of|for|against|under)\s+\S/i.test(tail) && !FOR_THEMSELVES.test(text);
  const own = isOfficer ? signers.slice(0, /s$/i.test(role[1]!) ? 0 : -1) : signers;
  return {
    text: written,
    plain,
    people: own.length > 0 ? own : decedents(text, read).map((name) => [plainName(name)]),
    spokenFor: tail && ` ${plainName(partyForm(tail))} `,
    trust: trust || (TRUSTEE.test(text) ? NAMELESS : ""),
    survives: /\bsurviv/i.test(text) && !SURVIVES_SOMEBODY.test(text),
    remainder,
    parts,
  };
}

const trustIn = (words: RegExp, text: string) =>
  trustKey(plainName((words.exec(text)?.[1] ?? "").replace(TRUST_DATE, "")));

/** An index has the family first: "SMITH JOHN REVOCABLE TRUST". */
export const trustKey = (name: string) => name.split(" ").sort().join(" ");

function peopleOf(party: string, read: ReadParty): string[][] {
  const text = personsNamed(party);
  if (!text.trim()) return [];
  const people = read(inGivenOrder(text)).people.filter(([name]) => !NO_NAME.test(name!));
  return namesOf(people, !/[a-z]|,\s*\S/.test(text.replaceAll(" and ", " ")));
}

/** "Day, Ann and Day, Cal" as "Ann Day and Cal Day"; but "Day, a partnership" says what Day is. */
function inGivenOrder(text: string): string {
  if (!text.includes(",")) return partyForm(text);
  const parts = text.split(/(\s*(?:[;&]|\band\b)\s*)/i);
  // "Ben, Cal and Dot Day" are three.
  const isList = parts.some((part, at) => at % 2 === 0 && GIVEN_FIRST.test(part));
  return parts
    .map((part, at) => (at % 2 ? part : isList || /(?:^|,)\s*[a-z]/.test(part) ? inShortForm(part) : partyForm(part)))
    .join("");
}

const GIVEN_FIRST = /^[^\s,]+\s[^,]*\p{L}{2}[^,]*$/u;
