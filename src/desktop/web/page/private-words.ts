// What tells that a form is about its owner, not about records. It overrules whatever else the form says. Each entry is
// looked for as whole words; a space stands for any sign, or none, between two words.

const said = (...entries: string[]): RegExp =>
  new RegExp(`(?<![\\p{L}\\p{N}])(?:${entries.join("|").replaceAll(" ", "[^\\p{L}\\p{N}]{0,3}")})(?!\\p{L})`, "iu");

/** Headings, buttons and addresses of places where somebody signs in, proves who they are, or pays. */
const SIGNING_IN = said(
  "sign(?:ing)? (?:in|on|up)|log(?:ging)? (?:in|on)|sso|my account|user (?:id|name)s?|credentials?|members? only",
  "pass(?:word|code|phrase|key)s?|pwd|forgot(?:ten)?|recover(?:y)?|reset",
  "identity|(?:id|age) check|who you are|(?:it s|really|be) you|verify|verification|authenticat\\w*|two (?:step|factor)|[2m]fa|security (?:question|check)s?",
  "(?:find|look up|locate|retrieve) (?:my|your) (?:account|log in|registration|profile|id|user|member)\\w*",
  "pay|payments?|pay offs?|refunds?|wire (?:instructions?|transfers?)|check out|e ?checks?|wallet",
  "anmeld\\w*|einloggen|kennwort|connexion|identifi\\w*|iniciar|acceder|acceso|accedi|entrar|contrase\\w*",
);

/** Headings of forms that take down their owner's own particulars. */
const TAKING_DOWN = said(
  "accounts?|register|registration|enrol\\w*|members?(?:hip)?|subscri\\w*|profile|your (?:details|information)",
  "alerts?|notif\\w*|newsletter|report(?:ed|ing)? (?:an? )?(?:error|problem|issue|mistake)|corrections?|contact|feedback|comments?|questions?",
  "cart|orders?|purchase|requests?|cop(?:y|ies)|pick up|deliver\\w*|reserv\\w*|appointments?|visit|appl(?:y|ications?)|e ?fil\\w*|donat\\w*",
);

/** Headings of searches for what is their owner's own. */
const OWN_MATTERS = said(
  "(?:my|your) (?:documents?|files?|cases?|submissions?|filings?|orders?|requests?|applications?|purchases?|cop(?:y|ies)|appointments?)",
  "wills? on deposit|deposited wills?|unclaimed",
  "track (?:an?|my|your)|(?:check|application|order|submission|filing) status",
);

/** Boxes that ask their owner who they are. */
const ASKING_WHO = said(
  "e ?mail\\w*|(?:tele|cell)?phone|mobile|cell|fax|contact|attention|write to|(?:bill|send) (?:\\w+ )?to|deliver\\w*|safe place|ship\\w*|mailing\\w*|billing\\w*",
  "my|your(?! (?:search|query|keywords?|criteria|property|parcel|deed|town|city|county))|yourself|you(?! (?:looking|searching|want|know|need))|me",
  "who (?:s|is|are)\\b(?! (?:listed|named|buried))|jurors?|bidders?|guests?|visitors?|representing|on behalf of|clearance|applicant|(?:report|submitt|request|order)ed by|submitted by|daytime|evening|requester|requestor|subscriber\\w*|customer\\w*|patrons?|reader|members?\\w*|client (?:id|no|num|number|code)|users?",
  "(?:date|day|place) of birth|birth (?:date|day|year|month)|(?:year|month) of birth|birthday|(?:owner|holder|heir|payer) s birth|(?<!year )born|d ?o ?b|social|soc sec|ss (?:no|num|number)|ssn|passport|drivers?|income|employer|country of (?:issue|birth)",
  "(?:clerk|notary|agency|agent|firm|employee|staff|escrow|registration|voter|student) (?:no|num|number|id)|employee|operator id",
  "(?:borrower|library|membership|barcode|tax(?:payer)?) (?:no|num|number|id|card)",
  "dni|nie|nif|cpf|bsn|codice fiscale|personnummer|national (?:id|insurance)|medicare|insurance (?:no|number)",
  "licen[cs]es?|commission|badge|permit to|holder|bar (?:no|num|number|id)|credentials?|seat|firm id|examiner",
);

/** Boxes that ask for what only their owner knows or has. */
const ASKING_FOR_PROOF = said(
  "(?:access|entry|door|gate|pickup|claim|invitation|invite|activation)? ?(?:codes?|keys?|pins?|tans?)|\\w*codes?",
  "(?!(?:key|search|cross|any|all|title|exact|text)words?)\\w*word|secret|pass\\w*|phrase(?<!(?:exact|search|any) phrase)|answer|hint|pet|mothers?|favou?rite|grew up|signature",
  "first (?:home|house|school|car|job|teacher|kiss|concert)|childhood|mascot|nickname|memorable|special (?:date|day|place|name)|last (?:4|four|5|five|6|six)",
  "access(?! (?:conditions?|status|restrictions?|level|rights?|type))|authori[sz](?:ation|ed by)|e ?certify|issued (?:no|number|id)|combination|(?:un)?lock|unseal|good (?:through|thru|until)",
  "tickets?|vouchers?|coupons?|tokens?|receipts?|invoices?|confirm\\w*|tracking|orders? (?:no|num|number|id|#)|letter we|deposit",
  "(?<!(?:property|index|record|field|catalog|assessment|tie) )cards?(?! (?:index|from))|accounts?|acct|iban|routing|draft from|transit|checking|savings|cv[cv]2?|expir\\w*|valid (?:thru|until|to)",
);

/** Codes that say what kind of record, or where, and anybody may know. */
const OPEN_CODES = new RegExp(
  [
    "(?:town|city|county|municip\\w*|street|zip|postal|district|subdivision|neighbou?rhood|area|land|muni|state).?codes?",
    "(?:reference|catalog(?:ue)?|repository|doc|document|instrument|plat|map|book|film).?codes?",
    "(?:type|kind|use|class|zoning|tax|court|condo|status|project).?codes?",
    "(?:marriage|waterways?).?licen[cs]es?",
    "(?:mortgage|easement|certificate|lien|title|lease|right|lot|plot|grave|pew).?holders?|holders? of",
    "key.?words?|(?:exact|any|all|find|search)[\\w ]{0,12} (?:word|phrase)s?(?: or phrase)?",
    "^\\W*key.?(?:no|number|#)\\W*$|(?:tax|map|parcel|alt(?:ernate)?|survey).?key",
    "mobile.?homes?|pass(?:age|ed)|zip\\+4|order by|sort order",
  ].join("|"),
  "gi",
);

const pure = (words: string): string => words.replace(OPEN_CODES, " ").replace(/(\p{Ll})(?=\p{Lu})/gu, "$1 ");

export const signsIn = (words: string): boolean => SIGNING_IN.test(words);
export const takesDown = (words: string): boolean => TAKING_DOWN.test(words.replace(/register of/gi, " "));
export const isOwnMatter = (words: string): boolean => OWN_MATTERS.test(words);
export const asksWho = (label: string): boolean => ASKING_WHO.test(pure(label)) || ASKING_FOR_PROOF.test(pure(label));

/** The characters in a picture, which tell a person from a program. */
export const CAPTCHA =
  /captcha|(?:characters?|letters|text|code|numbers?|word)s?.{0,20}(?:shown|see|picture|image|above|below)|(?:picture|image|security|verification|validation|confirmation).{0,4}(?:code|text|characters?)|type the characters|not a robot/i;
