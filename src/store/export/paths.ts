/** Paths written without spaces: each leaves its last name alone. */
import { EXTENSION, IN_SYSTEM_FOLDER, isHomeAlone, lastName, NOT_NAME, NOT_PART, NOT_PATH } from "./characters";

const PATH = `[^${NOT_PATH}]`;
const PART = `[^${NOT_PART}]`;

const FILE_ADDRESS = new RegExp(`\\bfile:/{1,3}${PATH}+`, "gi");
const SHARE = new RegExp(`(?<![\\w\\\\]|\\b[A-Za-z]:)\\\\\\\\[^${NOT_NAME}:*?|]+\\\\${PATH}+`, "g");
const DRIVE = new RegExp(`(?<![\\w.:/\\\\~-])[A-Za-z]:[/\\\\]+(?:${PART}+[/\\\\]${PATH}*|${PART}+${EXTENSION})`, "g");
const HOME = new RegExp(`(?<![\\w/~-])~(?:[A-Za-z_][\\w.-]*)?/[\\w.]${PATH}*`, "g");
const PARENT = new RegExp(`(?<![\\w.])(?:\\.\\.[/\\\\])+[\\w.]${PATH}*`, "g");
/** In lower case alone: a tilde before a fraction or a capital is a deed's "about". */
const USER_HOME = /(?<![\w/~\\.-])~([a-z_][a-z0-9_-]*(?:\.[a-z0-9_-]+)*)(?![\w$~\-/\\]|\.[\w$/\\-])/g;
/** "~ann/…", "/home/ann", "C:\Users\Ann" */
const USER =
  /(?:(?<![\w/~\\.-])~(?=[\w.-]+\/)|[/\\](?:home|users|documents and settings)[/\\]+)([\w-]+(?:\.[\w-]+)*)/gi;

const HAS_EXTENSION = new RegExp(EXTENSION);

export function withoutPaths(text: string): string {
  if (!/[/\\~]/.test(text)) return text;
  return text
    .replace(FILE_ADDRESS, lastName)
    .replace(SHARE, lastName)
    .replace(DRIVE, (path) => {
      if (isHomeAlone(path)) return /[.!?]*$/.exec(path.slice(-3))![0];
      const isPath = path[2] === "\\" || IN_SYSTEM_FOLDER.test(path) || HAS_EXTENSION.test(lastName(path));
      return isPath ? lastName(path) : path;
    })
    .replace(HOME, lastName)
    .replace(PARENT, lastName);
}

/** "~ann" alone is a person's folder where the `whole` text has one of hers. Else it's a deed's word, as in "~half of the lot". */
export function withoutHomes(text: string, whole: string): string {
  if (!text.includes("~")) return text;
  const users = new Set([...whole.matchAll(USER)].map(([, user]) => user!.toLowerCase()));
  return text.replace(USER_HOME, (home, user) => (users.has(user) ? "" : home));
}
