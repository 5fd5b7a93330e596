/** Paths in a store: "/" between folders, on every system. */

const DRIVE = /^[A-Za-z]:$/;

/**
 * `path` seen from the folder `dir`, without "." and "..". A backslash is a letter like any other here, and a server on
 * Windows keeps its "C:/…" paths.
 */
export function joinPath(dir: string, path: string): string {
  const whole = path.startsWith("/") || /^[A-Za-z]:(\/|$)/.test(path) ? path : `${dir}/${path}`;
  const kept: string[] = [];
  for (const part of whole.split("/")) {
    if (part === "" || part === ".") continue;
    if (part !== "..") kept.push(part);
    else if (!(kept.length === 1 && DRIVE.test(kept[0]!))) kept.pop();
  }
  return (DRIVE.test(kept[0] ?? "") ? "" : "/") + kept.join("/");
}

/** The folder that holds a file; a path without a "/" is its own. */
export const folderOf = (path: string): string =>
  path.includes("/") ? path.slice(0, path.lastIndexOf("/")) || "/" : path;

export const nameOf = (path: string): string => path.slice(path.lastIndexOf("/") + 1);

/** The letters and digits after a name's last full stop, in lower case. */
export const extensionOf = (path: string): string => /\.([A-Za-z0-9]+)$/.exec(path)?.[1]?.toLowerCase() ?? "";

/**
 * The same for all names that are one file to a Mac: it minds neither letter case nor how an accent is written. To Windows
 * letter case is nothing, too.
 */
export const fileKey = (path: string): string => path.toLowerCase().normalize();

/**
 * Finds a path among those that are there however its accents are written, which a Mac doesn't mind. Letter case counts, or a
 * deed that is gone, "Deed.pdf", would be shown as another's "deed.pdf". Where several are meant, none is guessed.
 */
export function finderAmong(
  paths: Iterable<string>,
  keyOf = (path: string) => path.normalize(),
): (path: string) => string | undefined {
  const there = new Set(paths);
  const near = new Map<string, string | undefined>();
  for (const path of there) near.set(keyOf(path), near.has(keyOf(path)) ? undefined : path);
  return (path) => (there.has(path) ? path : near.get(keyOf(path)));
}
