/**
 * Parties as a registry's index writes them, in a deed's words: "SMITH JOHN TTEE" is a trustee, and "DAY BEN & ANN H/W" hold
 * as husband and wife, which is no part of their names.
 */

const END = "\\)?(?=\\s*(?:$|[;,&]))";
/** A name has two words at least: "JT" and "SINGLE" may be one of them. */
const AFTER_NAME = "(?<=\\S+\\s+\\S+)\\s+\\(?";

// biome-ignore format: a table reads best in rows
const HOW_THEY_HOLD = [
  "H ?[/&] ?W", "W/H", "JTWROS", "JTR?W?R?O?S", "J/T", "JT(?: TEN(?:ANTS?)?)?", "TBE", "T/E", "T BY E", "HWJT", "TEN(?:ANTS)? (?:BY )?ENT\\w*",
  "COMMUNITY PROPERTY(?: WITH RIGHTS? OF SURV\\w*)?", "T/C", "TIC", "WROS", "CPWROS", "C/P", "(?<=&.*)(?:HW|TE|TC|CP)",
  "SINGLE", "SGL", "WID(?:OW(?:ER)?)?", "WDW", "WDR", "UNM(?:AR(?:RIE)?D?)?", "DIV(?:ORCED)?", "MARRIED", "THE",
  "AN? (?:SINGLE|(?:UN)?MARRIED|WIDOWED|DIVORCED) (?:MAN|WOMAN|PERSON)(?: AS [^;,]*PROPERTY)?", "A WIDOW(?:ER)?",
];
/** What an office is followed by, where it isn't said whose: "EXR DAY ANN ESTATE". */
const WHOSE = "(?=\\s+(?!(?:of|for|under|u/\\w+|ut[ad]|and|by|dated|dtd)\\b)[A-Z])";

// biome-ignore format: a table reads best in rows
const WRITTEN_OUT: readonly (readonly [short: RegExp, long: string])[] = [
  [/(^|[;,&]\s*|\band\s+)(?:mrs?\.?\s+(?:and|&)\s+)?(?:mrs?|miss|ms|dr|rev|hon)\b\.?\s+(?=\S+\s+\S)/gi, "$1"],
  [/,?\s+(?:m\.\s?d|d\.\s?d|ph\.\s?d)\b\.?/gi, ""],
  [/,?\s+esq\b\.?/gi, ""],
  [/\((jr|sr|i{2,3}|iv)\.?\)/gi, "$1"],
  [/\bU\.? ?S\.? ?A\b\.?/g, "United States of America"],
  [/\bU\. ?S\./g, "US"],
  [/,?\s+et\.?\s*(?:ux|vir)\b[.,]?\s+(?=[A-Z])/g, " and "],
  [/\s+ET\.?\s*(?:UX|VIR)\b[.,]?\s+(?=[A-Z])/g, " & "],
  [/\s+\(?&[HW]\b\)?\s+(?=[A-Z])/g, " & "],
  [/\s+\(?&[HW]\b\)?$/g, " et ux"],
  [/\bET\s*(UX|VIR|ALS?)\b/g, "et $1"],
  [/,?\s+(?:d\/?b\/?a|doing\s+business\s+as|trading\s+as|t\/a)\b[^,;()]*/gi, ""],
  [/,?\s+by\s+(?:(?:his|her|their|its)\s+)?(?:atty|aif|poa|agt|pr)\b[^;]*/gi, ""],
  [/,?\s+BY\s+[^;&]*\b(?:MGR|MANAGER|MBR|MEMBER|PRES(?:IDENT)?|VP)\b[^;]*/g, ""],
  [/,?\s+c\/o\b.*$/gi, ""],
  [/\b(?:s\/?b\/?m|succ?(?:essor)?\s+by\s+merger)(?:\s+to)?\b/gi, "successor by merger to"],

  [/\bFAM(?=\s.*\bTR(?:UST)?\b)/g, "FAMILY"],
  [/\b(IR)?REV(?:OC)?(?=\s.*\bTR(?:UST)?\b)/g, "$1REVOCABLE"],
  [/\b(?:LIV|LVG)(?=\s.*\bTR(?:UST)?\b)/g, "LIVING"],
  [/\b(family|revocable|living|realty|nominee|land|investment|testamentary)\s+tr\b\.?/gi, "$1 TRUST"],
  [new RegExp(`,?\\s+(?:co-?\\s?|succ?(?:essor)?\\s+)?(?:ttees?|trs?)\\b\\.?${WHOSE}`, "gi"), ", trustee of"],
  [/,?\s+(?:co-?\s?|succ?(?:essor)?\s+)?(?:ttees?|trs?)\b\.?/gi, ", trustee"],
  [/\b(trustees?)[,;]?\s+(?=(?!(?:of|for|under|and|u\/\w+)\b)(?:[\w.'-]+\s+){1,5}trust\b)/gi, "$1 of "],
  // Who is a trustee with others is named before them.
  [/,?\s+(?:as\s+)?trustee(?=,?\s*(?:[;&]|and\b).*\btrustee)/gi, ""],

  [/\bEST\b\.?/g, "ESTATE"],
  [/\bDEC(?:'?D|SD)\b/g, "deceased"],
  [new RegExp(`\\b(?:EX(?:O|T|EC|ECT)?RX?|EXEC|EXTX)\\b${WHOSE}`, "g"), "executor of"],
  [/\b(?:EX(?:O|T|EC|ECT)?RX?|EXEC|EXTX)\b/g, "executor"],
  [new RegExp(`\\bADM(?:IN(?:T?RX?|X)?|T?RX?|X)\\b${WHOSE}`, "g"), "administrator of"],
  [/\bADM(?:IN(?:T?RX?|X)?|T?RX?|X)\b/g, "administrator"],
  [new RegExp(`\\bPERS?(?:ONAL)? REP\\b\\.?${WHOSE}`, "g"), "personal representative of"],
  [/\bPERS?(?:ONAL)? REP\b\.?/g, "personal representative"],
  [new RegExp(`${AFTER_NAME}(?:${HOW_THEY_HOLD.join("|")})(?:\\s+(?:${HOW_THEY_HOLD.join("|")})){0,2}${END}`, "g"), ""],
  [/\s*[/+]\s*(?=[A-Z]{3})/g, " & "],
];

/** Most parties are written as deeds write them. */
const MAY_BE_SHORT =
  /[A-Z]{2}|\w\/\w|\b(?:et|Tr|Trs|Ttee|Mrs?|Ms|Miss|Dr|Rev|Hon|Esq|doing|trading|dba)\b|[MDh]\. ?D\b|U\. ?S\.|\((?:Jr|Sr|II)|rustee,? +(?:and|&)/;

export function writtenOut(party: string): string {
  if (!MAY_BE_SHORT.test(party)) return party;
  return WRITTEN_OUT.reduce((text, [short, long]) => text.replace(short, long), party);
}
