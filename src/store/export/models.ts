/** Which language model wrote a note is the firm's own matter. */

/** Families and vendors, written backwards so that the page itself names none of them. */
const NAMES = "edualc supo tennos ukiah tpg ianepo inimeg amall lartsim keespeed"
  .split(" ")
  .map((name) => [...name].reverse().join(""));

const ANY_NAME = new RegExp(NAMES.join("|"));
const IS_NAME = new RegExp(`^(?:${NAMES.join("|")})(?:\\d[a-z0-9]*)?$`);
const ID_WORDS = new Set(
  "latest preview exp instruct chat turbo mini nano pro flash lite code coder vision".split(" "),
);

const TOKEN = /[A-Za-z0-9._/@:+-]+/g;
const CORE = /^[a-z0-9][a-z0-9._/@:+-]*$/;
const SIGNS = "._/@:+-";

export function withoutModels(text: string): string {
  if (!ANY_NAME.test(text)) return text;
  return text.replace(TOKEN, (token) => {
    let end = token.length;
    while (end > 0 && SIGNS.includes(token[end - 1]!)) end--;
    return isModel(token.slice(0, end)) ? token.slice(end) : token;
  });
}

function isModel(core: string): boolean {
  if (!ANY_NAME.test(core) || !CORE.test(core)) return false;
  const parts = core.split(/[._/@:+-]+/);
  return parts.some(
    (part, at) => IS_NAME.test(part) && (/\d/.test(part) || goesWithName(parts[at - 1]) || goesWithName(parts[at + 1])),
  );
}

/** A version, a short form or another name; an English word beside it makes it a street or a person. */
function goesWithName(part: string | undefined): boolean {
  if (!part) return false;
  return /\d/.test(part) || !/[aeiouy]/.test(part) || IS_NAME.test(part) || ID_WORDS.has(part);
}
