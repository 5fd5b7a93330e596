import { messageOf } from "../../base";
import { DeedMap } from "../../deedmap";
import type { MapChange } from "../../deedmap/types";
import { Dialogs } from "../../frame";
import type { Workspace } from "../types";
import { keepAsPageLeaves } from "./leaving";
import { createLeftChanges, newId } from "./left-changes";
import { placeOf } from "./open-project";

export interface UnsavedMap {
  /** Saves what pages left of this map, and reads it then. */
  finishFirst<Read>(path: string, read: () => Promise<Read>): Promise<Read>;
  /** The map shows: whatever is still left of it is saved, where its owner wants it. */
  offer(path: string): Promise<void>;
  /** Saves a change that the open map couldn't, in the map's place. */
  overtaken(change: MapChange): Promise<void>;
}

/** What came of a change: only its owner can say what becomes of one that was refused or overtaken. */
interface End {
  is: "saved" | "gave way" | "refused" | "overtaken" | "waits";
  why?: string;
}

const AGAIN_MS = 5000;
const MOST_TRIES = 5;
/** Signed out, too old a page, too much at once, nobody behind the gateway: not the change was refused. */
const NOT_NOW = new Set([401, 426, 429, 502, 503, 504]);

type Needs = Pick<Workspace, "edition" | "storage" | "connection" | "toast" | "map">;

/** A change that couldn't be saved outlives the map that was open, and the page that it was made in. */
export function createUnsaved({ edition, storage, connection, toast, map }: Needs): UnsavedMap {
  const left = createLeftChanges(placeOf(edition));
  /** The maps whose left changes are being settled: nobody is asked twice. */
  const settling = new Set<string>();

  async function save(change: MapChange, isOver = false): Promise<End> {
    try {
      const end = await DeedMap.storeChange(storage, change, isOver);
      if (end.is === "stored") return { is: "saved" };
      if (end.is === "refused") return { is: "refused", why: end.error };
      if (end.is !== "overtaken") return { is: "waits", why: "others save it all the while" };
      return { is: change.waited ? "overtaken" : "gave way" }; // a last moment's change isn't worth a question
    } catch (error) {
      const { status } = error as { status?: number };
      return { is: !status || !storage.server || NOT_NOW.has(status) ? "waits" : "refused", why: messageOf(error) };
    }
  }

  /** A store that answers takes what is left too, though a poor line may need more than one try. */
  async function finishFirst<Read>(path: string, read: () => Promise<Read>): Promise<Read> {
    for (let tries = 1; ; tries++) {
      const waits = !settling.has(path) && !edition.VIEWER && (await finish(path));
      const answer = await read();
      if (!waits || tries === MOST_TRIES) return answer;
    }
  }

  /** Whether any must wait for the store. */
  async function finish(path: string): Promise<boolean> {
    let waits = false;
    for (const change of left.of(path)) {
      const { is } = await save(change);
      if (is === "saved" || is === "gave way") left.forget(change);
      if (is === "waits") waits = true;
    }
    return waits;
  }

  async function overtaken(change: MapChange): Promise<void> {
    left.keep({ ...change, waited: true, id: newId() }); // the page may be closed meanwhile
    await offer(change.path);
  }

  async function offer(path: string): Promise<void> {
    if (settling.has(path) || connection.level.old || edition.VIEWER) return;
    settling.add(path);
    try {
      await settleOfTab(path);
      await settleLeft(path);
    } finally {
      settling.delete(path);
    }
  }

  async function settleOfTab(path: string): Promise<void> {
    const own = left.ofTab(path);
    if (!own || !storage.server) return;
    if (await DeedMap.isStored(storage, own).catch(() => false)) left.forgetOfTab();
    else await settle(own, { is: "refused" }, left.forgetOfTab);
  }

  /** One after another, for as long as the store takes. More may come meanwhile. */
  async function settleLeft(path: string): Promise<void> {
    const settled = new Set<string>();
    for (;;) {
      const change = left.of(path).find(({ id }) => !settled.has(id));
      if (!change) return;
      const end = await save(change);
      if (end.is === "waits") {
        await new Promise((again) => setTimeout(again, AGAIN_MS));
      } else {
        settled.add(change.id);
        await settle(change, end, () => left.forget(change));
      }
    }
  }

  /** Asks what only the owner can say, once the map shows. Until it is saved or let go, the change stays kept. */
  async function settle(change: MapChange, found: End, letGo: () => void): Promise<void> {
    let end = found;
    if (end.is === "gave way") return letGo();
    if (end.is !== "saved" && map.path !== change.path) return;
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
    if (map.path === change.path) await map.open(change.path);
    toast("Your last change to the map is saved.");
  }

  keepAsPageLeaves({ edition, connection, toast, map, left });
  return { finishFirst, offer, overtaken };
}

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
