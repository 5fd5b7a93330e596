import { forget, keep, kept, messageOf } from "../../base";
import type { MapChange } from "../../deedmap/types";
import { Dialogs } from "../../frame";
import { CorvaneUpdateBar } from "../../store";
import { CLOSING_MAP } from "../page/place";
import type { Workspace } from "../types";
import { type Place, placeOf } from "./open-project";

export interface UnsavedMap {
  /** Keeps a map's unsaved change in this tab; false when there is none, or it can't be kept. */
  keep(): boolean;
  /** Offers to save a change that was kept for this map. */
  offer(path: string): Promise<void>;
  /** Saves the change that a closing page was still saving, before the map is read. */
  finishSave(path: string): Promise<void>;
  /** Asks whether a change that had waited for its store stands, though others changed the map meanwhile. */
  overtaken(change: MapChange): Promise<void>;
}

interface KeptChange extends MapChange {
  at: number;
  /** The same path may be another project in another place. */
  place?: Place;
  /** The store hadn't taken it for a while, and hardly did so as the page closed. */
  waited?: boolean;
}

const KEY = "corvane.unsaved.map";

const tab = () => sessionStorage;

/** A change that couldn't be saved outlives the page that it was made in. */
type Needs = Pick<Workspace, "edition" | "storage" | "connection" | "toast" | "map">;

export function createUnsaved({ edition, storage, connection, toast, map }: Needs): UnsavedMap {
  let offered = false;
  let reloading = false;
  let closing = 0; // when this page last seemed to close

  const here = placeOf(edition);
  /** A change from before there were places is this one's. */
  const isHere = ({ place = here }: KeptChange) => place === here;
  const closingKey = (path: string) => `${CLOSING_MAP}${here === "merro" ? "merro:" : ""}${path}`;
  const keepHere = () => keepChange(tab, KEY);

  function keepChange(where: () => Storage, key: string, at = Date.now()): boolean {
    const { unsaved, path, mtime: base } = map;
    if (!unsaved || !path || edition.VIEWER) return false;
    const change: KeptChange = { path, base, doc: map.docToSave(), at, waited: map.waiting, place: here };
    // Where the browser has no room for both, the change itself comes first.
    return keep(key, { ...change, sent: map.unanswered }, where) || keep(key, change, where);
  }

  /** The time of the stored map, where an earlier save of the page's own made it so: the change goes on top of it. */
  async function ownSave({ path, sent }: KeptChange): Promise<unknown> {
    if (!sent?.length) return undefined;
    const { doc, mtime } = await storage.apiJSON(`deedmap?path=${encodeURIComponent(path)}`);
    return sent.includes(JSON.stringify(doc)) ? mtime : undefined;
  }

  async function finishSave(path: string): Promise<void> {
    const key = closingKey(path);
    const left = kept<KeptChange | null>(key, null);
    if (!left) return;
    const { doc, base, at, waited } = left;
    const query = `path=${encodeURIComponent(path)}`;
    let isSent = false;
    try {
      const { mtime } = await storage.apiJSON(`deedmap?meta=1&${query}`);
      const isOurs = at === closing; // the page didn't close after all, and still has it
      const onto = mtime === base || isOurs ? base : await ownSave(left);
      isSent = onto !== undefined && !isOurs;
      // Another time: the change arrived, or others were faster. Only what had waited may be more than a moment's work.
      const isOvertaken = waited && !!storage.server && !isSent && !isOurs && !(await isStored(left));
      if (isOvertaken && !keep(KEY, left, tab)) return;
      if (isSent) await storage.api(`deedmap?${query}`, { method: "PUT", json: { doc, base_mtime: onto } });
    } catch (error) {
      const { status } = error as { status?: number };
      const isGone = status === 404;
      if (!status || !storage.server || (!isSent && !isGone)) return; // the store can't be asked now: next time
      if (!isGone && !keep(KEY, left, tab)) return; // refused: it is offered as soon as the map is open
    }
    forget(key);
  }

  async function isStored({ path, doc }: MapChange): Promise<boolean> {
    const stored = await storage.apiJSON(`deedmap?path=${encodeURIComponent(path)}`);
    return JSON.stringify(stored.doc) === JSON.stringify(doc);
  }

  async function offer(path: string): Promise<void> {
    const left = kept<KeptChange | null>(KEY, null, tab);
    if (left?.path !== path || !isHere(left) || !left.doc || offered || connection.level.old || !storage.server) return;
    const your = left.at < performance.timeOrigin ? "Before Corvane reloaded, your" : "Your";
    const ask = () =>
      Dialogs.choose({
        title: "Save Your Last Map Change?",
        body: `${your} last change to this map couldn't be saved. Corvane kept it. Save it now?`,
        choices: [
          { label: "Discard It", value: false },
          { label: "Save It", value: true, primary: true },
        ],
      });
    await settle(left, ask);
  }

  async function overtaken(change: MapChange): Promise<void> {
    const left = { ...change, at: Date.now(), place: here };
    keep(KEY, left, tab); // the page may be closed over the question
    await settle(left, async () => true);
  }

  async function settle(left: KeptChange, wanted: () => Promise<unknown>): Promise<void> {
    offered = true;
    try {
      const saved = (await wanted()) === true && (await save(left));
      forget(KEY, tab);
      if (!saved) return;
      if (map.path === left.path) await map.open(left.path);
      toast("Your last change to the map is saved.");
    } catch (error) {
      toast(`Couldn't save your kept change: ${messageOf(error)}`, true);
    } finally {
      offered = false;
    }
  }

  /** False when the user keeps the map as others changed it meanwhile. */
  async function save(left: KeptChange): Promise<boolean> {
    const { path, doc, base } = left;
    const query = `path=${encodeURIComponent(path)}`;
    const put = (base_mtime: unknown) =>
      storage.api(`deedmap?${query}`, { method: "PUT", json: { doc, base_mtime }, allow409: true });
    if ((await put(base)).status !== 409 || (await isStored(left))) return true; // or only its answer was lost
    const own = await ownSave(left);
    if (own !== undefined && (await put(own)).status !== 409) return true;
    const over = await Dialogs.choose({
      title: "The Map Changed Since",
      body: "Merro or another window changed this map after your change couldn't be saved. Save yours over it, or keep the map as it is now?",
      choices: [
        { label: "Keep the Map as It Is", value: false },
        { label: "Save Mine Over It", value: true, primary: true },
      ],
    });
    if (over !== true) return false;
    const { mtime } = await storage.apiJSON(`deedmap?meta=1&${query}`);
    if ((await put(mtime)).status === 409) throw new Error("the map changed again just now. Try again.");
    return true;
  }

  CorvaneUpdateBar.beforeReload(async () => {
    await map.flushSave(); // it may only have been waiting its turn
    if (!map.unsaved) return true;
    const leaves = await Dialogs.choose({
      title: "Your Last Change Isn't Saved",
      body: "Corvane couldn't save your last change to the map. It keeps the change in this tab, and offers to save it once Corvane has reloaded.",
      choices: [
        { label: "Stay", value: false },
        { label: "Reload", value: true, primary: true },
      ],
    });
    if (leaves !== true) return false;
    if (map.unsaved && !keepHere()) {
      const words =
        "Corvane couldn't keep your last change to the map in this tab, so it hasn't reloaded. Download the project (File › Download) first.";
      toast(words, true);
      return false;
    }
    reloading = true;
    return true;
  });

  addEventListener("beforeunload", (event) => {
    const { unsaved, path } = map;
    if (!unsaved || reloading) return;
    closing = Date.now();
    if (!connection.level.old && keepChange(() => localStorage, closingKey(path ?? ""), closing)) return;
    keepHere();
    event.preventDefault(); // the browser asks before it leaves
  });

  return { keep: keepHere, offer, finishSave, overtaken };
}
