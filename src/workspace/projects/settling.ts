import { messageOf, pause } from "../../base";
import { DeedMap } from "../../deedmap";
import type { MapChange } from "../../deedmap/types";
import { yesOrNo } from "../../frame";
import { carry } from "../console/chat/asking/other-pages";
import type { Workspace } from "../types";
import type { LeftChange, LeftChanges } from "./left-changes";

const AGAIN_MS = 5000;
/** Whoever closed a page so shortly ago hears of what became of its last change. */
const JUST_CLOSED_MS = 60_000;
const GAVE_WAY =
  "Look whether the last change that you made as a tab closed is there: the same part of the map was changed meanwhile.";

/** Signed out, too old a page, too much at once, nobody behind the gateway: not the change was refused. */
const NOT_NOW = new Set([401, 426, 429, 502, 503, 504]);

interface Needs extends Pick<Workspace, "storage" | "toast" | "map"> {
  left: LeftChanges;
  othersOf(path: string): LeftChange[];
  isLeft(change: LeftChange): boolean;
  /** Changes that were refused or overtaken. */
  forOwner: Set<string>;
}

/** What came of a change: only its owner can say what becomes of one that was refused or overtaken. */
interface End {
  is: "saved" | "refused" | "overtaken" | "doubtful" | "waits";
  why?: string;
}

/** Last moments' changes that gave way just then, should their owner look at the page only later. */
const news = new Set<string>();

interface Kept {
  isNews?: boolean;
  letGo(): void;
  /** Neither saved nor let go meanwhile, in whichever page. */
  isLeft(): boolean;
}

/** Saves what can be saved before the map is read. */
export async function saveLeft(path: string, { storage, left, othersOf, forOwner }: Needs): Promise<void> {
  for (const change of othersOf(path)) {
    const { is } = await save(storage, change);
    if (is === "saved") left.forget(change);
    else if (is !== "waits") forOwner.add(change.id);
  }
}

/**
 * Saves what pages left of the map that shows, one change after another, for as long as the store takes. True where its
 * owner has to hear of one once they look at this page: who has the map in several tabs does so in one.
 */
export async function settle(path: string, needs: Needs): Promise<boolean> {
  const { storage, left, othersOf, isLeft, forOwner } = needs;
  const own = left.ofTab(path);
  if (own && storage.server) {
    if (await DeedMap.isStored(storage, own).catch(() => false)) left.forgetOfTab();
    else await end(own, { is: "refused" }, { letGo: left.forgetOfTab, isLeft: () => !!left.ofTab(path) }, needs);
  }
  const settled = new Set<string>();
  let isPutOff = false;
  for (;;) {
    const change = othersOf(path).find(({ id }) => !settled.has(id)); // more may come meanwhile
    if (!change) return isPutOff;
    const kept: Kept = { letGo: () => left.forget(change), isLeft: () => isLeft(change) };
    const found = await save(storage, change, kept);
    if (!kept.isLeft()) continue; // another page saved it, or the map was opened meanwhile and took it up
    if (found.is === "waits") {
      await pause(AGAIN_MS);
      continue;
    }
    settled.add(change.id);
    if (Date.now() - change.since! < JUST_CLOSED_MS) news.add(change.id);
    kept.isNews = news.has(change.id);
    forOwner.add(change.id);
    if (found.is === "saved" || !document.hidden) {
      const done = await carry(change.id); // null where another window tells of it
      if (done && kept.isLeft()) await end(change, found, kept, needs).finally(done);
      else done?.();
    } else isPutOff = true;
  }
}

/**
 * Asks what only the owner can say, once the map shows. Until it is saved or let go, the change stays kept: whoever closes a question
 * without an answer is asked again as the map opens next.
 */
async function end(
  change: MapChange,
  found: End,
  { isNews, letGo, isLeft }: Kept,
  { storage, toast, map }: Needs,
): Promise<void> {
  let now = found;
  if (now.is === "overtaken" && !change.waited) {
    // A last moment's change isn't worth a question, and has mostly arrived.
    now = await save(storage, change, { stands: "theirs" });
    if (now.is === "waits") return;
    if (isNews) toast(GAVE_WAY, true);
    return letGo();
  }
  if (now.is !== "saved" && map.path !== change.path) return;
  if (now.is === "refused") {
    const wants = await wantsItSaved(change);
    if (wants === false) return letGo();
    if (!wants || !isLeft()) return; // answered in another window
    now = await save(storage, change);
  }
  if (now.is === "overtaken" || now.is === "doubtful") {
    const wants = await wantsItOverOthers();
    if (wants === null || !isLeft()) return;
    now = await save(storage, change, { stands: wants ? "ours" : "theirs" });
    if (!wants && now.is !== "waits") return letGo();
  }
  if (now.is !== "saved") {
    toast(`Couldn't save your kept change: ${now.why}`, true);
    return;
  }
  letGo();
  // Unasked, it comes to show as others' changes do, and leaves whoever works on the map alone.
  if (found.is !== "saved" && map.path === change.path) await map.open(change.path);
  if (found.is !== "saved" || change.waited) toast("Your last change to the map is saved.");
}

type Storage = Needs["storage"];

async function save(
  storage: Storage,
  change: MapChange,
  more?: Parameters<typeof DeedMap.storeChange>[2],
): Promise<End> {
  try {
    const end = await DeedMap.storeChange(storage, change, more);
    if (end.is === "stored") return { is: "saved" };
    if (end.is === "refused") return { is: "refused", why: end.error };
    return end.is === "overtaken" || end.is === "doubtful" ? end : { is: "waits", why: "others save it all the while" };
  } catch (error) {
    const { status } = error as { status?: number };
    return { is: !status || !storage.server || NOT_NOW.has(status) ? "waits" : "refused", why: messageOf(error) };
  }
}

function wantsItSaved({ at }: MapChange & { at?: number }): Promise<boolean | null> {
  const your = at !== undefined && at < performance.timeOrigin ? "Before Corvane reloaded, your" : "Your";
  const body = `${your} last change to this map couldn't be saved. Corvane kept it. Save it now?`;
  return yesOrNo("Save Your Last Map Change?", body, "Discard It", "Save It");
}

const OVERTAKEN =
  "Merro or another window changed this map after your change couldn't be saved. Save yours over it, or keep the map as it is now?";
const wantsItOverOthers = () =>
  yesOrNo("The Map Changed Since", OVERTAKEN, "Keep the Map as It Is", "Save Mine Over It");
