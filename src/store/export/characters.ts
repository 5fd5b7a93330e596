/** What names and paths are made of, for the patterns that look for them. */

/** Two characters of no script. They stand around a masked address's number, and no pattern takes them for its own. */
export const MARKS = "\\uE000\\uE001";

/** What a file's or folder's name can't hold, and white space, which it may hold singly. */
export const NOT_NAME = `\\s\\\\/"'<>|:*?${MARKS}`;
/** What ends a path written without spaces. */
export const NOT_PATH = `\\s"'<>()[\\]{}|,;${MARKS}`;
export const NOT_PART = `${NOT_PATH}\\\\/:*?`;

/** ".pdf" and the like. A number's decimals are no extension. */
export const EXTENSION = "\\.(?=\\d*[A-Za-z])[A-Za-z0-9]{1,8}(?![A-Za-z0-9])";

const SYSTEM_FOLDERS =
  "home|users|root|srv|opt|var|tmp|mnt|media|data|usr|etc|private|volumes|run|app|workspace|proc|dev|sys|bin|lib|nfs|" +
  "net|documents and settings|programdata|windows|program files[^/]*";
/** A path that only a computer has; other words between slashes may be a deed's. */
export const IN_SYSTEM_FOLDER = new RegExp(`^(?:[a-z]:)?/(?:${SYSTEM_FOLDERS})/`, "i");

/** A home folder and its user's name, with nothing below it. */
export const isHomeAlone = (path: string): boolean =>
  /^(?:file:\/*)?(?:[a-z]:)?[\\/]+(?:home|users|documents and settings)[\\/]+[^\\/]+$/i.test(path);

/** A path's last name. */
export function lastName(path: string): string {
  const whole = path.replaceAll("\\", "/");
  let end = whole.length;
  while (end > 0 && whole[end - 1] === "/") end--;
  return whole.slice(whole.lastIndexOf("/", end - 1) + 1, end);
}
