import { DeedMap } from "../../deedmap";
import type { MapChange, MapDoc, ReadMap } from "../../deedmap/types";
import { CLOSING_MAP } from "../page/place";
import type { Workspace } from "../types";
import { keepAsPageLeaves } from "./leaving";
import { createLeftChanges, type LeftChange, newId } from "./left-changes";
import { placeOf } from "./open-project";
import { saveLeft, settle } from "./settling";

export interface UnsavedMap {
  /** Saves what pages left of this map, and reads it then: with what couldn't be saved just now. */
  finishFirst<Read extends ReadMap>(path: string, read: () => Promise<Read>): Promise<Read>;
  /** The map shows: whatever is still left of it is saved, where its owner wants it. */
  offer(path: string): Promise<void>;
  /** Saves a change that the open map couldn't, in the map's place. */
  overtaken(change: MapChange): Promise<void>;
}

type Needs = Pick<Workspace, "edition" | "storage" | "connection" | "toast" | "map">;

/** A change that couldn't be saved outlives the map that was open, and the page that it was made in. */
export function createUnsaved({ edition, storage, connection, toast, map }: Needs): UnsavedMap {
  const left = createLeftChanges(placeOf(edition));
  /** The maps whose left changes are being settled: nobody is asked twice. */
  const settling = new Set<string>();
  /** Changes that were refused or overtaken. */
  const forOwner = new Set<string>();
  /** What lay there as this page opened a map, and what it left itself: nobody else may look after these. */
  const ours = new Set<string>();
  const page = newId();
  const keepOwn = keepAsPageLeaves({ edition, connection, toast, map, left, page });
  /** What the map that is about to show has of other pages. */
  let taken: { doc: MapDoc; changes: LeftChange[] } | null = null;

  /** On a poor line a map may be read where none can be saved. Its user goes on from all that they had done. */
  async function finishFirst<Read extends ReadMap>(path: string, read: () => Promise<Read>): Promise<Read> {
    if (edition.VIEWER || path === map.path) return read(); // an open map has its own changes, and is saved beside others'
    for (const { id } of left.of(path)) ours.add(id);
    if (othersOf(path).length && !settling.has(path)) await saveLeft(path, needs); // it is taken up then
    let answer: Read;
    let before: LeftChange[];
    do {
      before = othersOf(path);
      answer = await read();
    } while (!before.every(isLeft)); // it may have been read before that one came
    const changes: LeftChange[] = [];
    for (const change of othersOf(path)) {
      if (forOwner.has(change.id)) continue;
      const together = await DeedMap.takenUp(answer, change).catch(() => null); // what can't be joined now is settled later
      if (together === answer) left.forget(change);
      else if (together) {
        answer = together;
        changes.push(change);
      }
    }
    taken = { doc: answer.doc, changes };
    return answer;
  }

  /** What this page keeps of its own open map, it saves there; and so does another one that is still open. */
  const othersOf = (path: string) =>
    left.of(path).filter(({ id, isGone }) => !id.startsWith(page) && (isGone || ours.has(id)));

  /** Neither saved nor taken up meanwhile, by whichever page. */
  const isLeft = ({ path, id }: LeftChange) => left.of(path).some((change) => change.id === id);

  const needs = { storage, toast, map, left, othersOf, isLeft, forOwner };

  async function overtaken(change: MapChange): Promise<void> {
    const id = newId();
    ours.add(id);
    left.keep({ ...change, waited: true, id }); // the page may be closed meanwhile
    await offer(change.path);
  }

  async function offer(path: string): Promise<void> {
    if (taken && taken.doc === map.doc && taken.changes.length && keepOwn()) taken.changes.forEach(left.forget);
    taken = null;
    await settleAll(path);
  }

  // A page may close after the next one opened, or beside one that shows the map all along.
  addEventListener("storage", ({ key, newValue }) => {
    if (newValue && map.path && key?.startsWith(CLOSING_MAP)) void settleAll(map.path);
  });

  async function settleAll(path: string): Promise<void> {
    if (settling.has(path) || connection.level.old || edition.VIEWER) return;
    if (!left.ofTab(path) && !othersOf(path).length) return;
    settling.add(path);
    const isPutOff = await settle(path, needs).finally(() => settling.delete(path));
    if (isPutOff) document.addEventListener("visibilitychange", () => void settleAll(path), { once: true });
  }

  return { finishFirst, offer, overtaken };
}
