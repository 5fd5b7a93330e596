/** A year's project, sent to a colleague: downloaded from the firm's server, and opened on another, near by and from home. */
import type { Page } from "playwright-core";
import { MAP, madeUpProject } from "./made/project";
import { tell, timeOf } from "./shared/figures";
import { download, openFile, openFirms } from "./shared/firm";

const FROM_HOME_MS = 50;

const year = madeUpProject({ files: 480, bytes: 40_000, instruments: 300, copies: 500 });
const busy = madeUpProject({ files: 1200, bytes: 40_000, instruments: 1200, copies: 250 });
await sent("A year's project near by", year, 0, 1.5);
await sent("The same from home", year, FROM_HOME_MS, 0.6);
await sent("A busy project near by", busy, 0, 2.5);

async function sent(what: string, made: typeof year, awayMs: number, most: number): Promise<void> {
  const firms = await openFirms(made);
  try {
    const here = await firms.visit(true, awayMs);
    await here.waitForTimeout(2000);
    const reference = await oneByOne(here);
    let file = "";
    const downloaded = await timeOf(async () => (file = await download(here)));
    tell(`${what}: downloaded`, { ours: downloaded, reference }, "its files one by one", most);
    const there = await firms.visit(false, awayMs);
    await there.waitForTimeout(2000);
    const opened = await timeOf(() => openFile(there, file));
    tell("  opened", { ours: opened, reference }, "the same", most);
  } finally {
    await firms.close();
  }
}

/** How long the page takes to read each of the project's files, with nothing done to them. */
function oneByOne(page: Page): Promise<number> {
  return page.evaluate(
    async (folder) => {
      const { files } = await (await fetch(`api/files/list?dir=${folder}`)).json();
      const start = performance.now();
      for (const { path } of files) await (await fetch(`api/file?path=${encodeURIComponent(path)}`)).arrayBuffer();
      return performance.now() - start;
    },
    MAP.slice(0, MAP.lastIndexOf("/")),
  );
}
