import { messageOf } from "../../base";
import { isOnlyBehind, LocalApi, namedVersion } from "../../store";
import type { MapContext } from "../context";
import { hasAgent } from "../format";
import type { Saving } from "../parts";
import type { MapDoc } from "../types";
import { docToSave } from "./changes";
import { joined } from "./joining";

const SAVE_MS = 600;
const AGAIN_MS = 3000;
const SAVED_SHOWN_MS = 1500;
const MAX_RETRIES = 3;
/** Whole maps are held for it. Of all that a broken line left unanswered, the first are the likeliest to have arrived. */
const MOST_UNANSWERED = 20;

interface SaveAnswer {
  mtime?: unknown;
  version?: unknown;
  error?: string;
  reason?: string;
  head?: unknown;
}

/** Every change goes to the store as the whole document, one save at a time. */
export function create(map: MapContext) {
  const { st, deps } = map;
  let timer: ReturnType<typeof setTimeout> | undefined;
  /** Documents that were sent and not answered: any of them may have been stored. */
  const unanswered = new Set<string>();
  let sentTo = "";

  function saveIn(ms: number): void {
    clearTimeout(timer);
    timer = setTimeout(flush, ms);
  }

  function changed({ now = false } = {}): void {
    if (!st.writable) return;
    st.dirty = true;
    st.edits++;
    map.setStatus("Saving…", "saving");
    saveIn(now ? 0 : SAVE_MS);
    map.renderAll();
  }

  function flush(): Promise<void> {
    clearTimeout(timer);
    if (!st.dirty || !st.path || st.saving) return st.savingP ?? Promise.resolve();
    const running = save(st.path).finally(() => {
      if (st.savingP === running) st.savingP = null;
    });
    st.savingP = running;
    return running;
  }

  async function save(path: string): Promise<void> {
    st.saving = true;
    st.dirty = false;
    let again = true;
    let refusal: SaveAnswer | null = null;
    let isJoined = false;
    try {
      const { status, answer } = await send(path);
      if (st.path !== path) return;
      if (status !== 409) saved(path, answer);
      else if (await saveJoined(path, answer)) isJoined = true;
      else if (st.path === path) refusal = answer;
    } catch (error) {
      if (st.path !== path) return;
      again = failed(error);
    } finally {
      st.saving = false;
      if (st.dirty && again && !refusal) saveIn(AGAIN_MS);
    }
    if (isJoined) {
      st.savingP = null; // the reopen must not wait for this very save
      if (await map.opening.reopen()) map.setStatus("Updated", "ok");
    } else if (refusal) await refused(refusal);
  }

  /**
   * Saves the change together with what others did elsewhere on the map. The map on screen doesn't have that yet: its
   * time stays the old one, so that a change made before it is read again comes here too.
   */
  async function saveJoined(path: string, { mtime: changed }: SaveAnswer): Promise<boolean> {
    if (changed === undefined || !st.stored) return false;
    const route = routeOf(path);
    // Whoever is faster once more mustn't cost the user this change.
    for (let retries = 0; retries <= MAX_RETRIES; retries++) {
      const { doc: theirs, mtime } = await deps.apiJSON<{ doc: MapDoc; mtime: unknown }>(route);
      if (st.path !== path) return false;
      const mine = docToSave(st);
      const text = JSON.stringify(mine);
      const sent = [...unanswered].map((text) => JSON.parse(text) as MapDoc);
      const doc = joined(JSON.parse(st.stored), mine, theirs, sent);
      if (!doc) return false;
      const response = await deps.api(route, { method: "PUT", json: { doc, base_mtime: mtime }, allow409: true });
      if (st.path !== path) return false;
      if (response.status === 409) continue;
      st.stored = text;
      st.waiting = null;
      unanswered.clear();
      deps.onVersion?.(path, ((await response.json()) as SaveAnswer).version);
      return true;
    }
    return false;
  }

  async function send(path: string): Promise<{ status: number; answer: SaveAnswer }> {
    if (path !== sentTo) unanswered.clear();
    sentTo = path;
    for (let retries = 0; ; retries++) {
      const based_on = namedVersion(deps.basedOn?.(path), retries);
      const doc = docToSave(st);
      const text = JSON.stringify(doc);
      const isNew = !unanswered.has(text);
      if (unanswered.size < MOST_UNANSWERED) unanswered.add(text);
      const response = await deps.api(routeOf(path), {
        method: "PUT",
        json: { doc, base_mtime: st.mtime, based_on },
        allow409: true,
      });
      const answer = (await response.json()) as SaveAnswer;
      if (response.status !== 409 && st.path === path) st.stored = text;
      // A refused one counts as well: a browser sends a save again by itself, and the second one meets the first.
      if (isNew && response.status !== 409) unanswered.delete(text);
      if (response.status === 409 && (await isOurs(path, isNew ? text : ""))) continue;
      const isBehind = response.status === 409 && isOnlyBehind(answer, st.mtime, retries);
      if (!isBehind || !deps.onVersion || st.path !== path) return { status: response.status, answer };
      deps.onVersion(path, answer.head);
      st.dirty = false; // what was changed meanwhile goes along
    }
  }

  /** Whether the stored map is what we sent before this, its answer lost on the way: the next save goes on top of it. */
  async function isOurs(path: string, last: string): Promise<boolean> {
    if (![...unanswered].some((text) => text !== last) || st.path !== path) return false;
    const { doc, mtime } = await deps.apiJSON<{ doc: unknown; mtime: unknown }>(routeOf(path));
    const text = JSON.stringify(doc);
    if (!unanswered.has(text) || st.path !== path) return false;
    unanswered.clear();
    Object.assign(st, { mtime, stored: text });
    st.dirty = false; // what was changed meanwhile goes along
    return true;
  }

  /** The document on screen can't be saved any more: what the store has takes its place. What had waited isn't lost. */
  async function refused({ mtime, error }: SaveAnswer): Promise<void> {
    const { path, mtime: base } = st;
    const left = deps.onOvertaken && path && path === st.waiting && mtime !== undefined;
    const change = left ? { path, base, doc: docToSave(st) } : null;
    st.waiting = null;
    unanswered.clear();
    st.savingP = null; // the reopen must not wait for this very save
    st.dirty = false;
    clearTimeout(timer);
    if (mtime === undefined && error) deps.toast(error, true);
    else if (!change)
      deps.toast(
        hasAgent(deps)
          ? "Merro (or another window) changed this map while you were editing. Showing the latest version."
          : "This map was changed in another window while you were editing. Showing the latest version.",
      );
    // An open that waits for this save reads the latest version itself.
    if (!st.opening) await map.opening.open(path);
    if (change) deps.onOvertaken?.(change);
  }

  function saved(path: string, { mtime, version }: SaveAnswer): void {
    st.mtime = mtime;
    st.waiting = null;
    unanswered.clear();
    deps.onVersion?.(path, version);
    if (st.dirty) return; // the next change is already on its way
    map.setStatus("Saved", "ok");
    setTimeout(() => {
      if (!st.dirty && !st.saving && map.els.status.dataset.kind === "ok") map.setStatus();
    }, SAVED_SHOWN_MS);
  }

  /** Whether to try again. */
  function failed(error: unknown): boolean {
    st.dirty = true;
    st.waiting = st.path;
    map.setStatus("Not saved", "err");
    const { update, status } = error as { update?: boolean; status?: number };
    const stuck = !!update || status === 426 || !!LocalApi.readOnly;
    if (!stuck || !st.toldStuck) deps.toast(`Could not save the map: ${messageOf(error)}`, true);
    if (stuck) st.toldStuck = true;
    return !stuck;
  }

  return { changed, flush, unanswered: () => [...unanswered] } satisfies Saving;
}

const routeOf = (path: string): string => `deedmap?path=${encodeURIComponent(path)}`;
