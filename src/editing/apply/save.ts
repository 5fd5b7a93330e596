import { listOf, recordOf } from "../../base";
import type { ChainDoc } from "../../chain/types";
import { isOnlyBehind, namedVersion } from "../../store";
import { sameValue } from "../differences/same-value";
import type { Applied, ChainEditDeps } from "../types";
import type { HistoryCopies } from "./history-copies";
import { jsonOf } from "./json-of";

export const OTHER_PROJECT =
  "A different project was opened meanwhile, so this wasn't saved. Open the project again to make the change.";

export interface Arrived {
  made: Applied;
  /** What was told of it as it was saved. */
  what: unknown;
  isSame: boolean;
}

export interface Saving {
  /**
   * Whether the change was made on the chain that is stored. If not, nothing was saved, and the chain has been read
   * again. `what` tells the change from others, should the user make it again.
   */
  save(path: string, made: Applied, what: unknown): Promise<boolean>;
  /**
   * A change that is stored though its answer was lost, and that the user, who saw `seen`, doesn't know of: the one that
   * is made again now, or another.
   */
  arrived(path: string, what: unknown, seen: ChainDoc | null | undefined): Promise<Arrived | null>;
  /** Reads what the last save wrote, where the reading after it failed. False when it fails again. */
  catchUp(): Promise<boolean>;
  isOpen(path: string): boolean;
}

/** Saves the whole chain, and never over somebody else's change. `forget` is told of a conflict. */
export function createSaving(deps: ChainEditDeps, copies: HistoryCopies, forget: () => void): Saving {
  const overtaken = new WeakSet<ChainDoc>(); // a newer one of ours is stored
  /** Sent, and not answered yet: with a broken line nobody knows which of them are stored. */
  let unanswered: { path: string; made: Applied; what: unknown }[] = [];

  const isOpen = (path: string) => deps.current()?.path === path;

  async function save(path: string, made: Applied, what: unknown): Promise<boolean> {
    const { madeOn: before, doc: after } = made;
    const { mtime, version } = deps.current() ?? {};
    const text = await jsonOf(after);
    unanswered.push({ path, made, what });
    const { isRefused, said } = await send(path, { doc: after, docText: text }, mtime ?? undefined, version);
    unanswered = [];
    if (isRefused) {
      if (!isOpen(path)) throw new Error(OTHER_PROJECT);
      deps.conflict?.(said);
      await deps.reload();
      // A browser sends a save again by itself when the line breaks, and the second one meets the first.
      if (!isOpen(path) || !holds(deps.current()?.doc, after)) {
        forget();
        return false;
      }
    } else {
      // The workspace learns the file's new time first: its watch must not take this save for another's.
      overtaken.add(before);
      if (isOpen(path)) deps.saved?.(said.mtime, said.version);
    }
    // Only now: a copy for a chain that somebody deleted would take the folder that its project is restored to.
    const copied = copies.write(path, before).then(() => copies.write(path, after, text));
    if (!isRefused && isOpen(path)) await deps.reload();
    await copied;
    return true;
  }

  async function arrived(path: string, what: unknown, seen?: ChainDoc | null): Promise<Arrived | null> {
    // One that the user has seen is meant to be made twice.
    const unseen = unanswered.filter((sent) => sent.path === path && !holds(seen, sent.made.doc));
    if (unseen.length) await deps.reload();
    const stored = unseen.find(({ made }) => isOpen(path) && holds(deps.current()?.doc, made.doc));
    if (!stored) return null;
    unanswered = [];
    return { ...stored, isSame: sameValue(stored.what, what) };
  }

  async function send(
    path: string,
    { doc, docText }: { doc: ChainDoc; docText: Blob },
    base_mtime: unknown,
    version: unknown,
  ) {
    for (let retries = 0; ; retries++) {
      const json = { doc, base_mtime, based_on: namedVersion(version, retries) };
      const options = { method: "PUT", json, docText, allow409: true };
      const answer = await deps.api(`chain?path=${encodeURIComponent(path)}`, options);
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

  return { save, arrived, catchUp, isOpen };
}

/** Whether a chain's log goes through what another one ends with. */
const holds = (doc: ChainDoc | null | undefined, after: ChainDoc): boolean =>
  listOf(doc?.revisions).some((revision) => sameValue(revision, after.revisions?.at(-1)));
