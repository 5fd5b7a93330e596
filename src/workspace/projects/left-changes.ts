import { forget, keep, kept } from "../../base";
import { DeedMap } from "../../deedmap";
import type { MapChange } from "../../deedmap/types";
import { CLOSING_MAP } from "../page/place";
import type { Place } from "./open-project";

/** A map's change that left its page without being stored, for whichever page has that map next. */
export interface LeftChange extends MapChange {
  /** A page that closes has one a map, which it may write anew. */
  id: string;
}

export interface LeftChanges {
  of(path: string): LeftChange[];
  /** False where the browser has no room for it. */
  keep(change: LeftChange): boolean;
  forget(change: Pick<LeftChange, "path" | "id">): void;
  /** The change that this tab kept over a reload, if it is this map's. There is one at most. */
  ofTab(path: string): MapChange | null;
  keepInTab(change: MapChange): boolean;
  forgetOfTab(): void;
}

const TAB = "corvane.unsaved.map";
const tab = () => sessionStorage;

export const newId = (): string => `${Date.now()}-${Math.random()}`;

/** They outlive the tab. In the desktop app each place has its own. */
export function createLeftChanges(place: Place): LeftChanges {
  const keyOf = (path: string) => `${CLOSING_MAP}${place === "merro" ? "merro:" : ""}${path}`;
  /** What the browser has no room for lasts as long as the page. */
  const unkept = new Map<string, LeftChange>();

  function keptOf(path: string): LeftChange[] {
    const left = kept<unknown>(keyOf(path), []);
    const all = Array.isArray(left) ? left : [left]; // older versions kept one alone
    return all.flatMap((one) => {
      const change = DeedMap.readChange(one);
      return change ? [{ ...change, id: String((one as LeftChange).id ?? "") }] : [];
    });
  }

  /** Writes the map's changes but for this one, and the new ones. */
  function write({ path, id }: Pick<LeftChange, "path" | "id">, ...more: LeftChange[]): boolean {
    const changes = [...keptOf(path).filter((change) => change.id !== id), ...more];
    return changes.length ? keep(keyOf(path), changes) : forget(keyOf(path));
  }

  return {
    of: (path) => [...keptOf(path), ...[...unkept.values()].filter((change) => change.path === path)],
    keep(change) {
      unkept.delete(change.id);
      const isKept = write(change, change);
      if (!isKept) unkept.set(change.id, change);
      return isKept;
    },
    forget(change) {
      unkept.delete(change.id);
      write(change);
    },
    ofTab(path) {
      const own = kept<{ place?: Place } | null>(TAB, null, tab);
      const change = DeedMap.readChange(own);
      return change?.path === path && (own?.place ?? place) === place ? { ...change, waited: true } : null;
    },
    keepInTab: (change) => keep(TAB, { ...change, at: Date.now(), place }, tab),
    forgetOfTab: () => void forget(TAB, tab),
  };
}
