import { recordOf } from "../../base";
import type { ChainDoc } from "../../chain/types";
import { isOnlyBehind, namedVersion } from "../../store";
import type { ChainEditDeps } from "../types";
import type { HistoryCopies } from "./history-copies";

export const OTHER_PROJECT =
  "A different project was opened meanwhile, so this wasn't saved. Open the project again to make the change.";

export interface Saving {
  /** Whether `before` was still the stored chain. If not, nothing was saved, and the chain has been read again. */
  save(path: string, before: ChainDoc, after: ChainDoc): Promise<boolean>;
  /** Reads what the last save wrote, where the reading after it failed. False when it fails again. */
  catchUp(): Promise<boolean>;
  isOpen(path: string): boolean;
}

/** Saves the whole chain, and never over somebody else's change. `forget` is told of a conflict. */
export function createSaving(deps: ChainEditDeps, copies: HistoryCopies, forget: () => void): Saving {
  const overtaken = new WeakSet<ChainDoc>(); // a newer one of ours is stored

  const isOpen = (path: string) => deps.current()?.path === path;

  async function save(path: string, before: ChainDoc, after: ChainDoc): Promise<boolean> {
    const { mtime, version } = deps.current() ?? {};
    const { isRefused, said } = await send(path, after, mtime ?? undefined, version);
    if (isRefused) {
      if (!isOpen(path)) throw new Error(OTHER_PROJECT);
      deps.conflict?.(said);
      forget();
      await deps.reload();
      return false;
    }
    // The workspace learns the file's new time first: its watch must not take this save for another's.
    overtaken.add(before);
    if (isOpen(path)) deps.saved?.(said.mtime, said.version);
    // Only now: a copy for a chain that somebody deleted would take the folder that its project is restored to.
    const copied = copies.write(path, before).then(() => copies.write(path, after));
    if (isOpen(path)) await deps.reload();
    await copied;
    return true;
  }

  async function send(path: string, doc: ChainDoc, base_mtime: unknown, version: unknown) {
    for (let retries = 0; ; retries++) {
      const json = { doc, base_mtime, based_on: namedVersion(version, retries) };
      const answer = await deps.api(`chain?path=${encodeURIComponent(path)}`, { method: "PUT", json, allow409: true });
      const isRefused = answer.status === 409;
      const said = recordOf(await answer.json().catch(() => null));
      if (!isRefused || !isOnlyBehind(said, base_mtime, retries) || !isOpen(path)) return { isRefused, said };
      deps.conflict?.(said);
      version = deps.current()?.version;
    }
  }

  async function catchUp(): Promise<boolean> {
    const isBehind = () => overtaken.has(deps.current()?.doc ?? ({} as ChainDoc));
    if (isBehind()) await deps.reload();
    return !isBehind();
  }

  return { save, catchUp, isOpen };
}
