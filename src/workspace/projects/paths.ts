const DRIVE = /^[A-Za-z]:(\/|$)/;
const IS_DRIVE = /^[A-Za-z]:$/;

/** A path from a file in `dir`, or a whole one, as the store writes it. A server on Windows keeps its "C:/…" paths. */
export function joinPath(dir: string, path: string): string {
  const whole = path.startsWith("/") || DRIVE.test(path) ? path : `${dir}/${path}`;
  const kept: string[] = [];
  for (const part of whole.split("/")) {
    if (part === "" || part === ".") continue;
    if (part !== "..") kept.push(part);
    else if (kept.length > 1 || !IS_DRIVE.test(kept[0] ?? "")) kept.pop();
  }
  const joined = kept.join("/");
  return IS_DRIVE.test(kept[0] ?? "") ? joined : `/${joined}`;
}
