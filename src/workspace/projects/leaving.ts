import { Dialogs, yesOrNo } from "../../frame";
import { CorvaneUpdateBar } from "../../store";
import type { Workspace } from "../types";
import { type LeftChange, type LeftChanges, newId } from "./left-changes";

const LOOK_MS = 5000;

type Needs = Pick<Workspace, "edition" | "connection" | "toast" | "map"> & { left: LeftChanges; page: string };

/**
 * The map's change that isn't stored yet stays kept when its page closes or reloads, or the user is asked first. Gives
 * what keeps it in any case, under the page's id.
 */
export function keepAsPageLeaves({ edition, connection, toast, map, left, page }: Needs): () => boolean {
  let reloading = false;
  /** What this page left. */
  let own: LeftChange[] = [];
  let isInTab = false;
  let waited = false;

  const unsaved = () => (edition.VIEWER ? null : map.handOver());

  /** For the next page that has this map. False where there is nothing to leave, or no room for it. */
  function leave(isGone = false): boolean {
    const change = unsaved();
    if (!change) {
      letGo(); // saved since
      letGoInTab();
      return false;
    }
    const before = own;
    // Under a name of its own: another page may be saving the one before, and lets go of that alone.
    const now = { ...change, id: page + newId(), isGone };
    own = [now, ...before];
    if (!left.keep(now)) return false;
    before.forEach(left.forget); // only now: of a page that ends, the last that it wrote may get lost
    own = [now];
    letGoInTab();
    return true;
  }

  function letGo(): void {
    own.forEach(left.forget);
    own = [];
  }

  /** For this tab alone, whose user is asked once it has reloaded. */
  function keepInTab(): boolean {
    const change = unsaved();
    isInTab = !!change && left.keepInTab(change);
    return isInTab;
  }

  function letGoInTab(): void {
    if (isInTab) left.forgetOfTab();
    isInTab = false;
  }

  setInterval(() => {
    // A page that seemed to close may go on. What it left is done with once it has saved it itself.
    if (!map.unsaved || own[0]?.path !== map.path) letGo();
    // A tab that crashes asks nobody, and comes back with what it keeps.
    if (!map.dirty) letGoInTab();
    else if (waited && !map.lotEditor?.isHalfTyped && (isInTab || left.isTabFree())) keepInTab();
    waited = map.dirty;
  }, LOOK_MS);

  CorvaneUpdateBar.beforeReload(async () => {
    await map.flushSave(); // it may only have been waiting its turn
    if (!map.unsaved) return true;
    const kept =
      "Corvane couldn't save your last change to the map. It keeps the change in this tab, and offers to save it once Corvane has reloaded.";
    if (!(await yesOrNo("Your Last Change Isn't Saved", kept, "Stay", "Reload"))) return false;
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
    // Nothing keeps what is half typed.
    if (Dialogs.holdsTyped() || map.lotEditor?.hasUndrawnCalls) {
      event.preventDefault();
      reloading = false; // the user may stay
    }
    if (reloading || !map.unsaved) return;
    if (!connection.level.old && leave()) return;
    keepInTab();
    event.preventDefault(); // the browser asks before it leaves
  });

  // Some browsers only say this, and others' owners may have thought about leaving for a while.
  addEventListener("pagehide", () => {
    if (!reloading && !connection.level.old && !leave(true)) own.forEach(left.noteGone); // no room for a second one
  });

  return leave;
}
