/** Keys, tokens and passwords. */
import { MARKS } from "./characters";

const KEY_BLOCK =
  /-----BEGIN [A-Z0-9 ]*PRIVATE KEY(?: BLOCK)?-----[\s\S]*?(?:-----END [A-Z0-9 ]*PRIVATE KEY(?: BLOCK)?-----|$)/g;
const WEB_TOKEN = /(?<![\w-])eyJ[\w-]{4,}\.[\w-]{4,}\.[\w-]{4,}(?![\w-])/g;

/** Tokens that tell by their first letters which service they open. */
const SERVICE_TOKENS = [
  "sk-(?:ant-|proj-|svcacct-|admin-)?[\\w-]{16,}",
  "gh[pousr]_[A-Za-z0-9]{20,}",
  "github_pat_\\w{20,}",
  "xox[abeprs]-[A-Za-z0-9-]{10,}",
  "(?:AKIA|ASIA)[A-Z0-9]{16}",
  "AIza[\\w-]{20,}",
  "glpat-[\\w-]{20,}",
  "[spr]k_(?:live|test)_[A-Za-z0-9]{16,}",
  "npm_[A-Za-z0-9]{20,}",
  "hf_[A-Za-z0-9]{20,}",
  "SG\\.[\\w-]{16,}\\.[\\w-]{16,}",
];
const SERVICE_TOKEN = new RegExp(`(?<![\\w-])(?:${SERVICE_TOKENS.join("|")})(?![\\w-])`, "g");

const AFTER_SCHEME = /\b((?:bearer|basic)[ \t]+)([\w.~+/-]{16,})=*/gi;

/** What no deed says: it goes from quotes of deeds too. */
export function withoutKeys(text: string): string {
  return text.replace(KEY_BLOCK, "").replace(WEB_TOKEN, "").replace(SERVICE_TOKEN, "");
}

export function withoutBearers(text: string): string {
  return text.replace(AFTER_SCHEME, (all, scheme: string, token: string) =>
    /\d/.test(token) && /[A-Za-z]/.test(token) ? `${scheme}(removed)` : all,
  );
}

const TWO_WORDS = "(?:secret|api|access|account|private)[ _-]?key";
const LOGIN_WORD = "log-?in|user ?name|passcode|pass|pw|authorization";
const NAME = `(?<![\\w-])(?:[\\w-]*(?:${TWO_WORDS}|token|secret|password|passwd|passphrase)|${LOGIN_WORD}|pwd)`;
const SEPARATOR = `["']?[ \\t]*[:=](?:[ \\t]*\\r?\\n)?[ \\t]*`;
const SCHEME = "((?:bearer|basic|token|digest)[ \\t]+)?";
/** A value that is a secret's name itself would leave that secret behind. */
const NOT_ANOTHER = `(?!${NAME}["']?[ \\t]*[:=])`;
const VALUES = [
  `(")${SCHEME}([^"\\r\\n]+)`,
  `(')${SCHEME}([^'\\r\\n]+)`,
  `()${SCHEME}${NOT_ANOTHER}([^\\s,;"'()<>${MARKS}]+)`,
];
const SECRET = new RegExp(`(${NAME})(${SEPARATOR})(?:${VALUES.join("|")})`, "gi");
const IS_LOGIN = new RegExp(`^(?:${LOGIN_WORD})$`, "i");

/** Secrets behind their names. A deed may say "password" and "pass" too, so quotes of deeds keep them. */
export function withoutSecrets(text: string): string {
  return text.replace(SECRET, (all: string, name: string, separator: string, ...values: (string | undefined)[]) => {
    const at = [0, 3, 6].find((first) => values[first] !== undefined)!;
    const [quote, scheme, value] = values.slice(at, at + 3) as [string, string | undefined, string];
    const stop = !quote && value.endsWith(".") ? "." : "";
    const core = stop ? value.slice(0, -1) : value;
    const isNamed = !IS_LOGIN.test(name) && !separator.includes("\n");
    const isSecret = core !== "" && (scheme !== undefined || isNamed || looksSecret(core));
    return isSecret ? `${name}${separator}${quote}(removed)${stop}` : all;
  });
}

/** After "login:" may stand a person or a place; a word like "Howe" is no secret. */
function looksSecret(value: string): boolean {
  if (value.length < 4) return false;
  return /\P{L}/u.test(value) || /\p{Ll}\p{Lu}/u.test(value) || (value.length >= 8 && !/^\p{Lu}\p{Ll}*$/u.test(value));
}
