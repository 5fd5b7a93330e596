import { isRecord } from "../../../../base";
import type { ConsoleHost } from "../../types";
import { PREFIX } from "./keeping";

const KEY = "chatsCleared";
const MOST = 200;
export const CLEARED = PREFIX + KEY;

/**
 * When the owner emptied a project's chat, or the project itself went: the server's log keeps the old lines, and they
 * aren't to come back, nor to be a new project's that lies there next. A deleted project's path isn't kept for that.
 */
export function createCleared(settings: ConsoleHost["settings"]) {
  /** Also where the browser keeps nothing, what was cleared is gone for as long as the page lasts. */
  const here = new Map<string, number>();

  function kept(): Record<string, number> {
    const times = settings.get<unknown>(KEY, {});
    return isRecord(times) ? (times as Record<string, number>) : {};
  }

  function note(path: string): void {
    const { [codeOf(path)]: _, ...others } = kept();
    here.set(path, Date.now());
    settings.set(KEY, Object.fromEntries([...Object.entries(others).slice(1 - MOST), [codeOf(path), Date.now()]]));
    settings.del(olderKey(path));
  }

  const when = (path: string): number =>
    Math.max(here.get(path) ?? 0, kept()[codeOf(path)] ?? 0, settings.get(olderKey(path), 0));

  return { note, when };
}

/** Older pages kept a key for each path. */
const olderKey = (path: string): string => `chatCleared:${path}`;

/** Begins with a letter, so that the record keeps the order in which they were cleared. */
function codeOf(path: string): string {
  let code = 0x811c9dc5;
  for (const unit of path) code = Math.imul(code ^ unit.codePointAt(0)!, 0x01000193);
  return `c${(code >>> 0).toString(36)}`;
}
