import { messageOf } from "../../base";
import { DeedMap } from "../../deedmap";
import type { MapChange, MapDoc, ReadMap } from "../../deedmap/types";
import { Dialogs } from "../../frame";
import type { Workspace } from "../types";
import { keepAsPageLeaves } from "./leaving";
import { createLeftChanges, type LeftChange, newId } from "./left-changes";
import { placeOf } from "./open-project";

export interface UnsavedMap {
  /** Saves what pages left of this map, and reads it then: with what couldn't be saved just now. */
  finishFirst<Read extends ReadMap>(path: string, read: () => Promise<Read>): Promise<Read>;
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
/** Signed out, too old a page, too much at once, nobody behind the gateway: not the change was refused. */
const NOT_NOW = new Set([401, 426, 429, 502, 503, 504]);

type Needs = Pick<Workspace, "edition" | "storage" | "connection" | "toast" | "map">;

/** A change that couldn't be saved outlives the map that was open, and the page that it was made in. */
export function createUnsaved({ edition, storage, connection, toast, map }: Needs): UnsavedMap {
  const left = createLeftChanges(placeOf(edition));
  /** The maps whose left changes are being settled: nobody is asked twice. */
  const settling = new Set<string>();
  /** Changes that were refused or overtaken. */
  const forOwner = new Set<string>();
  const page = newId();
  const keepOwn = keepAsPageLeaves({ edition, connection, toast, map, left, page });
  /** How often a change was saved here. */
  let saves = 0;
  /** What the map that is about to show has of other pages. */
  let taken: { doc: MapDoc; changes: LeftChange[] } | null = null;

  async function save(change: MapChange, more?: { isOver?: boolean; isLeft?(): boolean }): Promise<End> {
    try {
      const end = await DeedMap.storeChange(storage, change, more);
      if (end.is === "stored") {
        saves++;
        return { is: "saved" };
      }
      if (end.is === "refused") return { is: "refused", why: end.error };
      if (end.is !== "overtaken") return { is: "waits", why: "others save it all the while" };
      return { is: change.waited ? "overtaken" : "gave way" }; // a last moment's change isn't worth a question
    } catch (error) {
      const { status } = error as { status?: number };
      return { is: !status || !storage.server || NOT_NOW.has(status) ? "waits" : "refused", why: messageOf(error) };
    }
  }

  /** On a poor line a map may be read where none can be saved. Its user goes on from all that they had done. */
  async function finishFirst<Read extends ReadMap>(path: string, read: () => Promise<Read>): Promise<Read> {
    if (edition.VIEWER) return read();
    if (!settling.has(path)) await finish(path);
    let answer: Read;
    let known: number;
    do {
      known = saves;
      answer = await read();
    } while (known !== saves); // it may have been read before that one came
    const changes: LeftChange[] = [];
    for (const change of othersOf(path)) {
      if (forOwner.has(change.id)) continue;
      const together = DeedMap.takenUp(answer, change);
      if (together === answer) left.forget(change);
      else if (together) {
        answer = together;
        changes.push(change);
      }
    }
    taken = { doc: answer.doc, changes };
    return answer;
  }

  async function finish(path: string): Promise<void> {
    for (const change of othersOf(path)) {
      const { is } = await save(change);
      if (is === "saved" || is === "gave way") left.forget(change);
      else if (is !== "waits") forOwner.add(change.id);
    }
  }

  /** What this page keeps of its own open map, it saves there. */
  const othersOf = (path: string) => left.of(path).filter(({ id }) => id !== page);

  async function overtaken(change: MapChange): Promise<void> {
    left.keep({ ...change, waited: true, id: newId() }); // the page may be closed meanwhile
    await offer(change.path);
  }

  async function offer(path: string): Promise<void> {
    if (taken && taken.doc === map.doc && taken.changes.length && keepOwn()) taken.changes.forEach(left.forget);
    taken = null;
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
      const change = othersOf(path).find(({ id }) => !settled.has(id));
      if (!change) return;
      const isLeft = () => left.of(path).some(({ id }) => id === change.id);
      const end = await save(change, { isLeft });
      if (!isLeft()) continue; // the map was opened meanwhile, and took it up
      if (end.is === "waits") {
        await new Promise((again) => setTimeout(again, AGAIN_MS));
      } else {
        settled.add(change.id);
        forOwner.add(change.id);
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
      end = await save(change, { isOver: true });
    }
    if (end.is !== "saved") {
      toast(`Couldn't save your kept change: ${end.why}`, true);
      return;
    }
    letGo();
    if (map.path === change.path) await map.open(change.path);
    toast("Your last change to the map is saved.");
  }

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
