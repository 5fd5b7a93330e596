import { LocalApi } from "../store";
import type { Workspace } from "./context";
import { $ } from "./page/basics";
import { openLinkedProject } from "./projects/linked-project";

const LAST_MAP = "corvane.dm.last";

/** What waits for the store: the last map, or the starter job on a first visit. */
export async function continueStart(ws: Workspace): Promise<void> {
  const { seeded } = await LocalApi.init();
  if (LocalApi.readOnly) ws.setEditMode(false, true);
  if (seeded) forgetLastMap();
  void warnUnlessKept(ws);
  const hasLast = lastMap() !== null;
  try {
    await ws.deedmap.setShown(true); // it opens its last map itself
    if (!hasLast && !ws.edition.OFFLINE) await openSample(ws);
    void openLinkedProject(ws);
    await ws.chainRead();
  } finally {
    $("#workspace").classList.remove("starting"); // what is empty now stays so, and says it
  }
}

async function warnUnlessKept(ws: Workspace): Promise<void> {
  if (!(await LocalApi.keepsFiles())) ws.warnMemoryOnly();
}

async function openSample(ws: Workspace): Promise<void> {
  if (ws.deedmap.path || ws.deedmap.loading) return;
  const { maps } = await ws.apiJSON<{ maps: { path: string }[] }>("deedmaps").catch(() => ({ maps: [] }));
  const isThere = maps.some(({ path }) => path === LocalApi.SAMPLE_MAP);
  if (!isThere || ws.deedmap.path || ws.deedmap.loading) return;
  openNewestDeed(ws);
  if (await ws.deedmap.open(LocalApi.SAMPLE_MAP)) frameLots(ws);
}

/** A first visitor sees a deed beside the map, not an invitation to choose one. */
function openNewestDeed({ chainLoaded, chain, chainView, titleFlow, docViewer }: Workspace): void {
  const open = () => {
    chainLoaded.delete(open);
    queueMicrotask(() => {
      const events = [...(chain.graph?.events.values() ?? [])].filter(({ src }) => src.documents?.length);
      const newest = events.sort((one, other) => other.key - one.key)[0];
      if (!newest || docViewer.entry || chainView.selected) return;
      chainView.select(newest.id, { keepTimeline: true });
      titleFlow.select(newest.id, { scroll: "sheet" });
    });
  };
  chainLoaded.add(open);
}

/** The sheet around them is mostly margin. */
function frameLots({ deedmap }: Workspace): void {
  const lots = deedmap.doc?.layers.find(({ type, visible }) => type === "lots" && visible);
  if (lots) deedmap.frameLayer(lots.id);
}

function lastMap(): string | null {
  try {
    const kept = localStorage.getItem(LAST_MAP);
    return kept === "null" ? null : kept;
  } catch {
    return null;
  }
}

function forgetLastMap(): void {
  try {
    localStorage.removeItem(LAST_MAP);
  } catch {
    // Nothing was remembered.
  }
}
