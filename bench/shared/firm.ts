import { type ChildProcess, execFileSync, spawn } from "node:child_process";
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { type AddressInfo, connect, createServer } from "node:net";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { chromium, type Page } from "playwright-core";
import { findChromium } from "../../scripts/chromium.mjs";
import type { ProjectStorage } from "../../src/store/types";
import { MAP } from "../made/project";

/** Firms whose servers stand on this machine, the first one with a project, and the browser of somebody who works for them all. */
export async function openFirms(made: ProjectStorage) {
  execFileSync(process.execPath, ["scripts/build.mjs", "full"], { stdio: ["ignore", "ignore", "inherit"] });
  const folder = mkdtempSync(join(tmpdir(), "corvane-bench-"));
  const first = join(folder, "0");
  for (const { path } of [...(await made.list("/outbox/deedmaps")), ...(await made.list("/outbox/library"))]) {
    const place = join(first, path.slice("/outbox/".length));
    mkdirSync(dirname(place), { recursive: true });
    writeFileSync(place, (await made.read(path))!);
  }
  const profile = join(folder, "profile");
  const browser = await chromium.launchPersistentContext(profile, { executablePath: findChromium() });
  const servers: ChildProcess[] = [];

  /** The page of the first firm, or of a new one, whose server answers so much later than one near by. */
  async function visit(isFirst: boolean, awayMs = 0): Promise<Page> {
    const projects = isFirst ? first : join(folder, String(servers.length + 1));
    const env = { ...process.env, CORVANE_PORT: "0", CORVANE_PROJECTS: projects };
    const server = spawn(process.execPath, ["dist/server/main.mjs"], { env, stdio: ["ignore", "pipe", "inherit"] });
    servers.push(server);
    const page = await browser.newPage();
    for await (const text of server.stdout!) {
      const port = Number(/http:\/\/localhost:(\d+)/.exec(String(text))?.[1]);
      if (!port) continue;
      await page.goto(`http://localhost:${awayMs ? await farFrom(port, awayMs) : port}`);
      await page.waitForFunction(() => Reflect.get(window, "CorvaneNext")?.projects);
      if (isFirst) await page.evaluate((map) => Reflect.get(window, "CorvaneNext").projects.openMap(map), MAP);
      return page;
    }
    throw new Error("The server didn't start.");
  }

  async function close(): Promise<void> {
    await browser.close();
    for (const server of servers) server.kill();
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  }

  return { profile, visit, close };
}

/** Resolves to the project's file. */
export async function download(page: Page): Promise<string> {
  const saving = page.waitForEvent("download", { timeout: 0 });
  await page.keyboard.press("Control+Shift+S");
  return (await saving).path();
}

export async function openFile(page: Page, file: string): Promise<void> {
  await page.keyboard.press("Control+O");
  await page.locator(".file-drop input").setInputFiles(file);
  await page.locator(".toasts", { hasText: "Opened" }).waitFor({ timeout: 0 });
}

/** Resolves to a port that leads to another one, over a line that takes so long there and back. */
async function farFrom(port: number, ms: number): Promise<number> {
  const line = createServer({ allowHalfOpen: true, noDelay: true }, (here) => {
    const there = connect({ port, host: "127.0.0.1", allowHalfOpen: true, noDelay: true });
    const ways = [
      [here, there],
      [there, here],
    ] as const;
    for (const [from, to] of ways) {
      from.on("data", (part) => setTimeout(() => to.write(part), ms / 2));
      from.on("end", () => setTimeout(() => to.end(), ms / 2));
      from.on("error", () => to.destroy());
    }
  });
  await new Promise<void>((listening) => line.listen(0, "127.0.0.1", listening));
  line.unref();
  return (line.address() as AddressInfo).port;
}
