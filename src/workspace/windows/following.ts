import type { Workspace } from "../context";

const KEEP_DATE_MS = 300;
const WATCH_MS = 5000;

/** The map shows the timeline's date, each chain keeps its own, and a chain that others change is read again. */
export function install(ws: Workspace): void {
  const { timeline, chain } = ws;
  let keeping: ReturnType<typeof setTimeout> | undefined;

  timeline.on((date, source) => {
    if (source === "mark" || source === "scale") return;
    if (source === "clear" || date === null) return ws.deedmap.setTimeline(null);
    ws.deedmap.setTimeline(chain.graph, date);
    const { path } = chain; // by the time it is kept, another chain may be open
    if (source === "range" || !path) return;
    clearTimeout(keeping);
    keeping = setTimeout(() => ws.store.set(`timeline:${path}`, date), KEEP_DATE_MS);
  });

  async function look(): Promise<void> {
    const { path, newestMtime: newest } = chain;
    if (!path || document.hidden) return;
    const answer = await ws.apiJSON(`chain?meta=1&path=${encodeURIComponent(path)}`);
    if (path !== chain.path || newest !== chain.newestMtime) return; // a read or a save of ours came in between
    // Ours is older than a save of our own where the reading after it failed.
    if (answer.mtime !== newest || chain.mtime !== newest) await ws.loadChain(path);
  }

  // A failed look says nothing: the next one asks again.
  setInterval(() => void look().catch(() => {}), WATCH_MS);
}
