/** A firm's largest jobs are mostly scans: how much memory the browser takes for one, and how long its page stands still. */
import { type ChildProcess, execFileSync, spawn } from "node:child_process";
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { chromium, type Page } from "playwright-core";
import { findChromium, memoryOf } from "../scripts/chromium.mjs";
import { projectFiles } from "../src/workspace/projects/files/list";
import { MAP, madeUpProject } from "./made/project";
import { tellWithin } from "./shared/figures";
import { watchMemory } from "./shared/memory";

const [FILES, BYTES] = [250, 2_000_000];
const SIZE = (FILES * BYTES) / 1_000_000;

const made = madeUpProject({ files: FILES, bytes: BYTES, instruments: FILES });
const memory = watchMemory();
const listing = {
  ...made,
  list: async (dir: string) => (await made.list(dir)).map((file) => ({ ...file, size: BYTES })),
  /** Every answer of a store is new memory. */
  read: async (path: string) => memory.look((await made.read(path))?.slice() ?? null),
  file: async () => null,
};
const files = memory.look(await projectFiles(listing, MAP));
tellWithin(`${SIZE} MB in ${files.length} scans listed: memory`, memory.taken(), 100, "MB");

execFileSync(process.execPath, ["scripts/build.mjs", "full"], { stdio: ["ignore", "ignore", "inherit"] });
const folder = mkdtempSync(join(tmpdir(), "corvane-bench-"));
const servers: ChildProcess[] = [];
for (const { path } of [...(await made.list("/outbox/deedmaps")), ...(await made.list("/outbox/library"))]) {
  const place = join(folder, "here", path.slice("/outbox/".length));
  mkdirSync(dirname(place), { recursive: true });
  writeFileSync(place, (await made.read(path))!);
}
const profile = join(folder, "profile");
const browser = await chromium.launchPersistentContext(profile, { executablePath: findChromium() });
try {
  const here = await visit("here");
  const saving = here.waitForEvent("download", { timeout: 0 });
  const file = await watched(here, `${SIZE} MB downloaded`, "Downloaded", async () => {
    await here.keyboard.press("Control+Shift+S");
    return (await saving).path();
  });
  await here.close();
  const there = await visit("there");
  await watched(there, "The same opened", "Opened", async () => {
    await there.keyboard.press("Control+O");
    await there.locator(".file-drop input").setInputFiles(file);
  });
} finally {
  await browser.close();
  for (const server of servers) server.kill();
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
}

async function visit(projects: string): Promise<Page> {
  const env = { ...process.env, CORVANE_PORT: "0", CORVANE_PROJECTS: join(folder, projects) };
  const server = spawn(process.execPath, ["dist/server/main.mjs"], { env, stdio: ["ignore", "pipe", "inherit"] });
  servers.push(server);
  const page = await browser.newPage();
  for await (const text of server.stdout!) {
    const address = /http:\/\/localhost:\d+/.exec(String(text))?.[0];
    if (!address) continue;
    await page.goto(address);
    await page.waitForFunction(() => Reflect.get(window, "CorvaneNext")?.projects);
    if (projects === "here") {
      await page.evaluate((map) => Reflect.get(window, "CorvaneNext").projects.openMap(map), MAP);
    }
    return page;
  }
  throw new Error("The server didn't start.");
}

/** Until the page says how it went. */
async function watched<T>(page: Page, what: string, said: string, work: () => Promise<T>): Promise<T> {
  await page.waitForTimeout(2000);
  const before = memoryOf(profile);
  let most = before;
  const looking = setInterval(() => (most = Math.max(most, memoryOf(profile))), 200);
  const still = page.evaluate(async (said) => {
    let [most, last] = [0, performance.now()];
    while (!document.querySelector(".toasts")?.textContent?.includes(said)) {
      await new Promise((resolve) => setTimeout(resolve, 4));
      most = Math.max(most, performance.now() - last);
      last = performance.now();
    }
    return most;
  }, said);
  const result = await work();
  const stillMs = await still;
  clearInterval(looking);
  tellWithin(`${what}: memory`, most - before, SIZE + 500, "MB");
  tellWithin("  the longest that its page stood still", stillMs, 500);
  return result;
}
