import type { SecretKind } from "../types";

// Which words say that a value is a secret. The recorder carries them into pages, and the agent's server applies the same
// rules in the same order. "a.?b" stands for two words with at most one letter or sign between them.

const rule = (...patterns: string[]): RegExp => new RegExp(patterns.join("|"), "is");

const SECRET_NO_PIN = rule(
  "pass|pwd|secret|token|one.?time|answer|maiden|social.?security|security.?question",
  "(?<![a-z])(?:otp|ssn)(?![a-z])",
);

const PIN_WORD = rule("(?<!map[_\\-. ]?|push)pin(?:code|number|num|no)?(?![a-z])");

const PIN_SECRET = rule(
  "pin.?code",
  "(?:user|account|acct|log.?in|log.?on|sign.?in|sign.?on|secur\\w*|access|personal|your|my|online|web|e.?file|bank|card|debit|member|customer|verif\\w*|bill|billing|invoice|statement|notice|taxes|tax.?collector)[\\s_\\-.:#]*pin",
);

const NUMBERED = "(?:number|num|no|id)?(?![a-z])";
const BILL = [
  "bill(?:s|ing|ed|number|num|no|id)?(?![a-z])",
  `(?:invoice|statement|account|acct)s?${NUMBERED}`,
  "(?<![a-z])(?:taxes|tax.?collect(?:or|ion)s?|notices?)(?![a-z])",
].join("|");
const BILL_WORDS = rule(BILL);

/** Words by which a PIN names itself a parcel's. */
const PARCEL_SELF = rule(
  "parcel|propert(?:y|ies)|real.?estate|tax.?map",
  "\\b(?:gpin|mbl)\\b",
  "map.?(?:and|[&/_\\-]|\\s)?.?lot",
);

const NEAR_SIGNIN = rule(
  "password|passcode|(?:sign|log).?(?:in|on)|user.?name|e.?mail|payment|checkout|credit|debit|card.?(?:number|holder)|cvv|verify|verification|security.?code|one.?time|routing",
  "\\b(?:pay|bank)\\b",
  BILL,
);
const NEAR_SEARCH = rule("search|find|look.?up|query|browse");
const NEAR_PARCEL = rule("parcel|propert(?:y|ies)|real.?estate|assess|tax.?map|\\bgis\\b");
const NEAR_MAP = rule("(?<![a-z])map(?![a-z])");
const NEAR_LOT = rule("(?<![a-z])lot(?![a-z])");
const NEAR_MBL = rule("(?<![a-z])(?:mbl|maplot)(?![a-z])");

/** A property card is an assessor's record. */
const CARD = "(?<!prop(?:erty)?.?)card";

const PAY_WORDS = rule(
  "credit|debit|cvv|cvc|expir|routing|security.?code",
  `${CARD}.?(?:holder|num|code|verif|no(?!\\w))`,
  "(?<![a-z])(?:cc|csc|iban)(?![a-z])|(?<![a-z])cc.?(?:num|no|csc|cvv|exp)",
  "account.?(?:num|#|no(?!\\w))|(?<![a-z])acct",
);

const PERSONAL_WORDS = rule(
  "date.?of.?birth|birth.?da(?:te|y)|tax.?(?:payer.?)?id",
  "(?<![a-z])(?:dob|ssn|f?ein|i?tin)(?![a-z])",
);

const SIGNIN_WORDS = rule(
  "user.?(?:name|id|log.?(?:in|on))|e.?mail",
  "(?<![a-z])user(?![a-z])|(?<![a-z])(?:log|sign).?(?:in|on)(?!g)",
);

/** What a field says that takes a code sent to its owner. As a parameter's name, "smscode" is a session's. */
const SENT_CODE = rule(
  "(?:verif\\w*|confirm\\w*|authent\\w*|activation|recovery|backup|access|(?:log|sign).?in|sms|text|mfa|2fa|digit).{0,2}code",
  "(?<!zip.?|postal.?)code\\b.{0,40}\\b(?:sent|texted|e?.?mailed|by (?:text|e?.?mail|phone))\\b",
  "\\b(?:sent|texted|e?.?mailed)\\b.{0,40}(?<!zip.?|postal.?)\\bcode\\b",
);

/** Words that no search for records has. */
const SURE = rule("pass.?(?:word|code|phrase)|pwd|cvv|cvc|one.?time", `${CARD}.?(?:holder|num)`);

const CARD_NAME = rule(CARD);
const SECRET_PARAM = rule(
  "sess|token|auth|passw|pwd|secret|ticket|saml|jwt|signature|api_?key|access_?key",
  "^(?:sid|sig|code|key|nonce|state|pw|cc)$",
  "code.?(?:verifier|challenge)|(?:otp|mfa|2fa|sms|reset|verif\\w*|confirm\\w*).?code",
);
const SECRET_REQUEST = rule("cookie|authori[sz]|bearer|csrf|xsrf");

/** Sign-ins in the languages that registries have. A password's word needs no mark of its type to be one. */
const FOREIGN_PASSWORD = rule(
  "contrase(?:ñ|n)a|(?<![a-zà-ÿ])(?:clave|senha|kennwort|wachtwoord|parola)(?![a-zà-ÿ])|mot.?de.?passe",
);
const FOREIGN_USER = rule(
  "(?<![a-zà-ÿ])(?:usu(?:a|á)rio|utilisateur|utilizador|utente|identifiant)(?![a-zà-ÿ])|benutzer|anmeldename|gebruikersnaam",
);

export const foreignSignIn = (words: string): SecretKind | "" =>
  FOREIGN_PASSWORD.test(words) ? "password" : FOREIGN_USER.test(words) ? "username" : "";

export const isSentCode = (words: string): boolean => SENT_CODE.test(words);

/** Whether a field with these words is a sign-in's or a payment's beyond doubt, whatever stands beside it. */
export const isSureSecret = (words: string): boolean => SURE.test(words) || foreignSignIn(words) === "password";

/** Some counties write a parcel's number as others do a telephone's or a social security number. */
export const isParcels = (words: string): boolean => PARCEL_SELF.test(words) || /\bapn\b/i.test(words);

export const isPinWord = (words: string): boolean => PIN_WORD.test(words);

/** A PIN is secret unless its own words, or what stands beside it, say that it is a parcel's number. */
export function pinSecret(words = "", near = "", parcel = false): boolean {
  if (!PIN_WORD.test(words)) return false;
  if (PIN_SECRET.test(words) || SECRET_NO_PIN.test(words) || BILL_WORDS.test(words)) return true;
  if (parcel || PARCEL_SELF.test(words)) return false;
  if (NEAR_SIGNIN.test(near)) return true;
  const isSearch = NEAR_SEARCH.test(near) && NEAR_PARCEL.test(near);
  return !(isSearch || (NEAR_MAP.test(near) && NEAR_LOT.test(near)) || NEAR_MBL.test(near));
}

/** The kind of secret that a field's words name, or none. */
export function secretWords(words = "", near = "", parcel = false): SecretKind | "" {
  if (PAY_WORDS.test(words)) return "payment";
  if (SECRET_NO_PIN.test(words) || pinSecret(words, near, parcel)) return "password";
  if (PERSONAL_WORDS.test(words)) return "personal";
  return SIGNIN_WORDS.test(words) ? "username" : "";
}

/** The same for the name of an address's parameter or a request's field, which may also carry a site's session. */
export function secretName(name: string, near = "", parcel = false): SecretKind | "" {
  const kind = secretWords(name, near, parcel);
  if (kind) return kind;
  if (CARD_NAME.test(name)) return "payment";
  return SECRET_PARAM.test(name) || SECRET_REQUEST.test(name) ? "session" : "";
}
