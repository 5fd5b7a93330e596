import { listOf, pause, recordOf } from "../../base";
import type { ChainDoc } from "../../chain/types";
import { type ApiError, isOnlyBehind, NEVER_ARRIVED, namedVersion } from "../../store";
import { sameValue } from "../differences/same-value";
import type { Applied, ChainEditDeps } from "../types";
import type { HistoryCopies } from "./history-copies";
import { jsonOf } from "./json-of";
import { OTHER_PROJECT, STILL_SAVING } from "./reasons";

/** After so long, whoever waits for a save is told. */
const SLOW_MS = 3000;

/** A gateway that answers in the server's place says nothing of what arrived there. */
const GATEWAY = new Set([408, 502, 503, 504]);

const UNHEARD =
  "Corvane's server didn't answer, so it isn't known whether your change was saved. Check your connection, then do it again: it won't be there twice.";

interface Sent {
  isRefused: boolean;
  /** The chain that is stored has been read since. */
  isRead?: boolean;
  /** The answer's body. */
  said: Record<string, unknown>;
}

export interface Arrived {
  made: Applied;
  /** What was told of it as it was saved. */
  what: unknown;
  isSame: boolean;
}

export interface Saving {
  /**
   * Whether the change was made on the chain that is stored. If not, nothing was saved, and the chain has been read
   * again; where that failed, `arrived` tells. `what` tells the change from others, should the user make it again.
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

interface Told {
  /** The chain has what was made, however long what follows takes. */
  stored(): void;
  /** Others changed the chain meanwhile. */
  forget(): void;
}

/** Saves the whole chain, and never over somebody else's change. */
export function createSaving(deps: ChainEditDeps, copies: HistoryCopies, { stored, forget }: Told): Saving {
  const overtaken = new WeakSet<ChainDoc>(); // a newer one of ours is stored
  /** Sent, and not answered yet: with a broken line nobody knows which of them are stored. */
  let unanswered: { path: string; made: Applied; what: unknown }[] = [];

  const isOpen = (path: string) => deps.current()?.path === path;

  async function save(path: string, made: Applied, what: unknown): Promise<boolean> {
    const slow = setTimeout(() => deps.toast(STILL_SAVING), SLOW_MS);
    try {
      return await saveAndRead(path, made, what);
    } finally {
      clearTimeout(slow);
    }
  }

  async function saveAndRead(path: string, made: Applied, what: unknown): Promise<boolean> {
    const { madeOn: before, doc: after } = made;
    const { mtime, version } = deps.current() ?? {};
    const text = await jsonOf(after);
    const sent = [...unanswered, { path, made, what }];
    unanswered = sent;
    const sendIt = () => send(path, { doc: after, docText: text }, mtime ?? undefined, version);
    const { isRefused, isRead, said } = await sendIt().catch((error) => afterAll(error, path, after, sendIt));
    unanswered = [];
    if (isRefused) {
      if (!isOpen(path)) throw new Error(OTHER_PROJECT);
      deps.conflict?.(said);
      const { doc: shown } = deps.current() ?? {};
      await deps.reload();
      // A browser sends a save again by itself when the line breaks, and the second one meets the first.
      const { doc } = deps.current() ?? {};
      if (!isOpen(path) || !holds(doc, after)) {
        // Where the chain can't be read, nobody knows whose change this one met: it may be itself, or an earlier try.
        unanswered = sent.filter(({ made }) => doc === shown || holds(doc, made.doc));
        forget();
        return false;
      }
    } else {
      // The workspace learns the file's new time first: its watch must not take this save for another's.
      overtaken.add(before);
      if (isOpen(path)) deps.saved?.(said.mtime, said.version);
    }
    stored();
    // Only now: a copy for a chain that somebody deleted would take the folder that its project is restored to.
    const copied = copies.write(path, before).then(() => copies.write(path, after, text));
    if (!isRefused && !isRead && isOpen(path)) await deps.reload();
    await Promise.race([copied, pause(SLOW_MS)]); // the change stands without them
    return true;
  }

  /** Nobody knows whether it arrived: the chain that is stored says it. Where it doesn't have it, it is sent once more. */
  async function afterAll(error: unknown, path: string, after: ChainDoc, sendIt: () => Promise<Sent>): Promise<Sent> {
    if (!mayHaveArrived(error)) throw error;
    const before = deps.current()?.doc;
    if (isOpen(path)) await deps.reload();
    const { doc } = deps.current() ?? {};
    if (!isOpen(path) || doc === before) throw new Error(UNHEARD); // it couldn't be read either
    if (holds(doc, after)) return { isRefused: false, isRead: true, said: {} };
    return sendIt().catch((again) => {
      throw mayHaveArrived(again) ? new Error(UNHEARD) : again;
    });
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
  ): Promise<Sent> {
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

const mayHaveArrived = (error: unknown): boolean => {
  const { offline, merroCode, status = 0 } = error as ApiError;
  return (!!offline && !NEVER_ARRIVED.has(merroCode ?? "")) || GATEWAY.has(status);
};

/**
 * Whether a chain's log goes through what another one ends with. Two people may change one thing in the same millisecond,
 * and their logs read alike: what the chain holds tells whose change it was, as long as no other followed.
 */
function holds(doc: ChainDoc | null | undefined, after: ChainDoc): boolean {
  const isLast = (revision: unknown) => sameValue(revision, after.revisions?.at(-1));
  const log = listOf(doc?.revisions);
  return isLast(log.at(-1)) ? sameValue(doc, after) : log.some(isLast);
}
