import { forget, keep, kept, keptHere, ofTab } from "../../base";

const PREFIX = "corvane.dm.";

/** What this computer remembers of the map window. */
export const recall = <T>(key: string, otherwise: T): T => kept(PREFIX + key, otherwise);

export const remember = (key: string, value: unknown) => keep(PREFIX + key, value);

/** Tabs that come back together each open their own map. */
export const recallMap = () => keptHere<string | null>(`${PREFIX}last`, null);

/** A tab that comes back with its map leaves a new one what was opened last. */
export function rememberMap(path: string): void {
  if (kept(`${PREFIX}last`, null, ofTab) !== path || !recall("last", null)) remember("last", path);
  keep(`${PREFIX}last`, path, ofTab);
}

/** It is gone. What another tab opened since is what this one goes on with. */
export function forgetMap(path: string): void {
  if (recall("last", null) === path) remember("last", null);
  forget(`${PREFIX}last`, ofTab);
}
