import { forget, kept } from "../base";
import { $ } from "./page/basics";
import { openLinkedProject } from "./projects/linked-project";
import type { Workspace } from "./types";

const LAST_MAP = "corvane.dm.last";

/** What waits for the store: the last map, or the starter job on a first visit. */
export async function continueStart(ws: Workspace): Promise<void> {
  const { storage, map, mode, loading } = ws;
  const { seeded } = await storage.init();
  if (storage.readOnly) mode.set(false, true);
  if (seeded) forget(LAST_MAP);
  void warnUnlessKept(ws);
  const hasLast = kept<unknown>(LAST_MAP, null) !== null;
  try {
    await map.setShown(true); // it opens its last map itself
    if (!hasLast && !ws.edition.OFFLINE) await openSample(ws);
    void openLinkedProject(ws);
    await loading.done();
  } finally {
    $("#workspace").classList.remove("starting"); // what is empty now stays so, and says it
  }
}

async function warnUnlessKept({ storage, projects }: Workspace): Promise<void> {
  if (!(await storage.keepsFiles())) projects.warnMemoryOnly();
}

async function openSample(ws: Workspace): Promise<void> {
  const { storage, map } = ws;
  if (map.path || map.loading) return;
  const { maps } = await storage.apiJSON<{ maps: { path: string }[] }>("deedmaps").catch(() => ({ maps: [] }));
  const isThere = maps.some(({ path }) => path === storage.SAMPLE_MAP);
  if (!isThere || map.path || map.loading) return;
  openNewestDeed(ws);
  if (await map.open(storage.SAMPLE_MAP)) frameLots(ws);
}

/** A first visitor sees a deed beside the map, not an invitation to choose one. */
function openNewestDeed({ loading, chain, chainView, titleFlow, docViewer }: Workspace): void {
  const open = () => {
    loading.listeners.delete(open);
    queueMicrotask(() => {
      const events = [...(chain.graph?.events.values() ?? [])].filter(({ src }) => src.documents?.length);
      const newest = events.sort((one, other) => other.key - one.key)[0];
      if (!newest || docViewer.entry || chainView.selected) return;
      chainView.select(newest.id, { keepTimeline: true });
      titleFlow.select(newest.id, { scroll: "sheet" });
    });
  };
  loading.listeners.add(open);
}

/** The sheet around them is mostly margin. */
function frameLots({ map }: Workspace): void {
  const lots = map.doc?.layers.find(({ type, visible }) => type === "lots" && visible);
  if (lots) map.frameLayer(lots.id);
}
