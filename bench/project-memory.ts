/** A firm's largest jobs are mostly scans: how much memory the browser takes for one, and how long its page stands still. */
import type { Page } from "playwright-core";
import { memoryOf } from "../scripts/chromium.mjs";
import { projectFiles } from "../src/workspace/projects/files/list";
import { MAP, madeUpProject } from "./made/project";
import { tellWithin } from "./shared/figures";
import { download, openFile, openFirms } from "./shared/firm";
import { watchMemory } from "./shared/memory";

const [FILES, BYTES] = [250, 2_000_000];
const SIZE = (FILES * BYTES) / 1_000_000;

const made = madeUpProject({ files: FILES, bytes: BYTES, instruments: FILES });
const memory = watchMemory();
const listing = {
  ...made,
  // The made store lists only path and time, so the size is added here.
  list: async (dir: string) => (await made.list(dir)).map((file) => ({ ...file, size: BYTES })),
  /** Every answer of a store is new memory. */
  read: async (path: string) => memory.look((await made.read(path))?.slice() ?? null),
  file: async () => null,
};
const files = memory.look(await projectFiles(listing, MAP));
// The limit is a fifth of the 500 MB of scans, so listing cannot pass by holding them all at once.
tellWithin(`${SIZE} MB in ${files.length} scans listed: memory`, memory.taken(), 100, "MB");

const firms = await openFirms(made);
try {
  const here = await firms.visit(true);
  // The file from this visit is what the second visit opens, so the order of the two matters.
  const file = await watched(here, `${SIZE} MB downloaded`, "Downloaded", () => download(here));
  await here.close();
  const there = await firms.visit(false);
  await watched(there, "The same opened", "Opened", () => openFile(there, file));
} finally {
  await firms.close();
}

/** Until the page says how it went. */
async function watched<T>(page: Page, what: string, said: string, work: () => Promise<T>): Promise<T> {
  // Lets the page settle, so that its loading is not counted in the starting figure.
  await page.waitForTimeout(2000);
  const before = memoryOf(firms.profile);
  let most = before;
  // Memory is sampled five times a second; the highest sample counts, not the last.
  const looking = setInterval(() => (most = Math.max(most, memoryOf(firms.profile))), 200);
  // Started but not awaited, so that it already runs in the page when the work begins. It ends
  // once a toast contains the words.
  const still = page.evaluate(async (said) => {
    let [most, last] = [0, performance.now()];
    while (!document.querySelector(".toasts")?.textContent?.includes(said)) {
      await new Promise((resolve) => setTimeout(resolve, 4));
      // A timer set for 4 ms that wakes after 300 shows that the page's thread was busy in
      // between; the longest such gap is kept.
      most = Math.max(most, performance.now() - last);
      last = performance.now();
    }
    return most;
  }, said);
  const result = await work();
  // The work may return before the toast appears, so memory is sampled until the page has said how
  // it went.
  const stillMs = await still;
  clearInterval(looking);
  // For 500 MB of scans, the browser may grow by 1,000 MB at its peak.
  tellWithin(`${what}: memory`, most - before, SIZE + 500, "MB");
  tellWithin("  the longest that its page stood still", stillMs, 500);
  return result;
}
