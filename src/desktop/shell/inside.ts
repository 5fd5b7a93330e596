import { isAbsolute, relative } from "node:path";

/** Whether a path lies in a folder; the folder itself doesn't. */
export function isInside(folder: string, path: string): boolean {
  const way = relative(folder, path);
  return way !== "" && way !== ".." && !/^\.\.[\\/]/.test(way) && !isAbsolute(way);
}
