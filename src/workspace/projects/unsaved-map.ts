import { forget, keep, kept, messageOf } from "../../base";
import { DeedMap } from "../../deedmap";
import type { MapChange } from "../../deedmap/types";
import { Dialogs } from "../../frame";
import { CorvaneUpdateBar } from "../../store";
import type { Workspace } from "../types";
import { createLeftChanges } from "./left-changes";
import { type Place, placeOf } from "./open-project";

export interface UnsavedMap {
  /** Offers to save a change that was kept for this map, and asks about one that others' changes stand against. */
  offer(path: string): Promise<void>;
  /** Saves what pages left of this map, before it is read. */
  finishSave(path: string): Promise<void>;
  /** Saves a change that the open map couldn't, in the map's place. */
  overtaken(change: MapChange): Promise<void>;
}

/** What came of a change: only its owner can say what becomes of one that was refused or overtaken. */
interface End {
  is: "saved" | "gone" | "refused" | "overtaken" | "waits";
  why?: string;
}

/** The tab keeps this one over a reload. */
const KEY = "corvane.unsaved.map";
const AGAIN_MS = 5000;
const LOOK_AGAIN_MS = 1000;
/** Signed out, too old a page, nobody behind the gateway: not the change was refused. */
const NOT_NOW = new Set([401, 426, 502, 503, 504]);

const tab = () => sessionStorage;

type Needs = Pick<Workspace, "edition" | "storage" | "connection" | "toast" | "map">;

/** A change that couldn't be saved outlives the map that was open, and the page that it was made in. */
export function createUnsaved({ edition, storage, connection, toast, map }: Needs): UnsavedMap {
  const here = placeOf(edition);
  const left = createLeftChanges(here);
  const ends = new Map<string, End>();
  const timers = new Map<string, ReturnType<typeof setTimeout>>();
  const page = `${Date.now()}-${Math.random()}`;
  let overtakenCount = 0;
  let asking = false;
  let reloading = false;

  async function save(change: MapChange, isOver = false): Promise<End> {
    try {
      const end = await DeedMap.storeChange(storage, change, isOver);
      if (end.is === "stored") return { is: "saved" };
      if (end.is === "refused") return { is: "refused", why: end.error };
      return end.is === "overtaken" ? { is: "overtaken" } : { is: "waits", why: "others save it all the while" };
    } catch (error) {
      const { status, offline } = error as { status?: number; offline?: boolean };
      const why = messageOf(error);
      if (status === 404 && !offline) return { is: "gone", why };
      return { is: !status || !storage.server || NOT_NOW.has(status) ? "waits" : "refused", why };
    }
  }

  /** Whether any was saved. What must wait for the store is tried again for as long as the page is open. */
  async function finish(path: string): Promise<boolean> {
    clearTimeout(timers.get(path));
    let isSaved = false;
    for (const change of left.of(path)) {
      const end = await save(change);
      ends.set(change.id, end);
      isSaved ||= end.is === "saved";
      // Others were faster, or it arrived and they changed it since: only what had waited may be more than a moment's work.
      const isDone = end.is === "saved" || end.is === "gone" || (end.is === "overtaken" && !change.waited);
      if (isDone) left.forget(change);
      if (end.is === "waits") timers.set(path, setTimeout(finishLate, AGAIN_MS, path));
    }
    return isSaved;
  }

  async function finishLate(path: string): Promise<void> {
    if (await finish(path)) toast(SAVED);
  }

  async function finishSave(path: string): Promise<void> {
    if (!asking && !edition.VIEWER) await finish(path);
  }

  async function overtaken(change: MapChange): Promise<void> {
    left.keep({ ...change, waited: true, id: `${page}-${++overtakenCount}` }); // the page may be closed meanwhile
    if (await finish(change.path)) await showSaved(change.path);
    if (map.path === change.path) await offer(change.path);
  }

  async function offer(path: string): Promise<void> {
    if (asking || connection.level.old) return;
    asking = true;
    try {
      const own = ofTab(path);
      if (own && storage.server) {
        const isThere = await DeedMap.isStored(storage, own).catch(() => false);
        if (isThere) forget(KEY, tab);
        else await settle(own, { is: "refused" }, () => forget(KEY, tab));
      }
      for (const change of left.of(path)) await settle(change, ends.get(change.id), () => left.forget(change));
    } finally {
      asking = false;
    }
  }

  /** Asks what only the owner can say, and does it. Until it is saved or let go, the change stays kept. */
  async function settle(change: MapChange, found: End | undefined, letGo: () => void): Promise<void> {
    let end = found;
    if (end?.is !== "refused" && end?.is !== "overtaken") return;
    if (end.is === "refused") {
      if (!(await wantsItSaved(change))) return letGo();
      end = await save(change);
    }
    if (end.is === "overtaken") {
      if (!(await wantsItOverOthers())) return letGo();
      end = await save(change, true);
    }
    if (end.is !== "saved") {
      toast(`Couldn't save your kept change: ${end.why}`, true);
      return;
    }
    letGo();
    await showSaved(change.path);
  }

  async function showSaved(path: string): Promise<void> {
    if (map.path === path) await map.open(path);
    toast(SAVED);
  }

  // What a closing page leaves, and what a reloading tab keeps.

  function ofTab(path: string): MapChange | null {
    const own = kept<{ place?: Place } | null>(KEY, null, tab);
    const change = DeedMap.readChange(own);
    return change?.path === path && (own?.place ?? here) === here ? change : null;
  }

  function keepInTab(): boolean {
    const change = edition.VIEWER ? null : map.handOver();
    return !!change && keep(KEY, { ...change, at: Date.now(), place: here }, tab);
  }

  /** False where there is nothing to leave, or the browser has no room for it. */
  function leave(): boolean {
    const change = edition.VIEWER ? null : map.handOver();
    if (!change) return false;
    setTimeout(lookBack, LOOK_AGAIN_MS, change.path);
    return left.keep({ ...change, id: page });
  }

  /** A page that seemed to close may go on. What it left is done with once it has saved it itself. */
  function lookBack(path: string): void {
    if (map.unsaved && map.path === path) setTimeout(lookBack, LOOK_AGAIN_MS, path);
    else left.forget({ path, id: page });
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
    if (map.unsaved && !keepInTab()) {
      const words =
        "Corvane couldn't keep your last change to the map in this tab, so it hasn't reloaded. Download the project (File › Download) first.";
      toast(words, true);
      return false;
    }
    reloading = true;
    return true;
  });

  addEventListener("beforeunload", (event) => {
    if (!map.unsaved || reloading) return;
    if (!connection.level.old && leave()) return;
    keepInTab();
    event.preventDefault(); // the browser asks before it leaves
  });

  // Until the next page comes, its owner may have gone on working on this one.
  addEventListener("pagehide", () => {
    if (reloading || connection.level.old || leave()) return;
    if (map.path && !map.unsaved) left.forget({ path: map.path, id: page });
  });

  return { offer, finishSave, overtaken };
}

const SAVED = "Your last change to the map is saved.";

async function wantsItSaved({ at }: MapChange & { at?: number }): Promise<boolean> {
  const your = at !== undefined && at < performance.timeOrigin ? "Before Corvane reloaded, your" : "Your";
  const wants = await Dialogs.choose({
    title: "Save Your Last Map Change?",
    body: `${your} last change to this map couldn't be saved. Corvane kept it. Save it now?`,
    choices: [
      { label: "Discard It", value: false },
      { label: "Save It", value: true, primary: true },
    ],
  });
  return wants === true;
}

async function wantsItOverOthers(): Promise<boolean> {
  const wants = await Dialogs.choose({
    title: "The Map Changed Since",
    body: "Merro or another window changed this map after your change couldn't be saved. Save yours over it, or keep the map as it is now?",
    choices: [
      { label: "Keep the Map as It Is", value: false },
      { label: "Save Mine Over It", value: true, primary: true },
    ],
  });
  return wants === true;
}
