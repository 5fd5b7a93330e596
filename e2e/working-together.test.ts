import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdir, mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Page, Route } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type Chance, chanceFrom } from "../bench/made/random";
import { loadChainEditing } from "../src/chain";
import type { FromOutside } from "../src/chain/sketch.fixture";
import type { ChainDoc, Fields } from "../src/chain/types";
import type { ChainEditor } from "../src/editing/types";
import { deeds } from "../src/workspace/deeds.fixture";
import { ownBrowser, ownPort } from "./places";

const Chain = await loadChainEditing();

const SEED = 20_261;
/** How many changes of each are acknowledged, and after how many of them all the server is killed. */
const CHANGES = 4;
const KILLED_AFTER = [3, 7];
/** Everybody writes on this deed, each in a field of their own. */
const DEED = "D1";
const FIELDS = { ann: "description", ben: "grantor_note", merro: "notes" } as const;
type Name = keyof typeof FIELDS;

/** What one person wrote: their lots, and their words on the shared deed. */
interface Work {
  lots: string[];
  words: string;
}

interface Made {
  op: "lineAdd" | "amend";
  fields: Fields;
}

/** Somebody who changes the chain, and knows what must stand in it. */
interface Writer {
  name: Name;
  work: Work;
  /** Whether the change was acknowledged; null when nobody can tell. */
  make(change: Made): Promise<boolean | null>;
  /** Takes the last change back. */
  undo?(): Promise<boolean | null>;
}

let folder: string;
let port: number;
let server: ChildProcess;
let life = new AbortController();
let browsers: Awaited<ReturnType<typeof ownBrowser>>[];
let pages: Page[];
let path: string;
let isCalm = true;
let acknowledged = 0;

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), "corvane-together-"));
  const job = join(folder, "projects/deedmaps/howe-farm");
  await mkdir(job, { recursive: true });
  await writeFile(
    join(job, "howe-farm.deedmap"),
    JSON.stringify({ deedmap: "0.1", title: "Howe Farm", chain: "howe-farm.chain", layers: [] }),
  );
  await writeFile(join(job, "howe-farm.chain"), JSON.stringify(deeds({ [`${DEED} 1950`]: [] })));
  port = await ownPort();
  await startServer();
  browsers = await Promise.all([ownBrowser(), ownBrowser()]);
  pages = await Promise.all(browsers.map(({ open }) => open(`http://127.0.0.1:${port}/`)));
  for (const page of pages) {
    await page.getByRole("button", { name: /^Howe Farm/ }).click();
    await page.waitForFunction(() => Reflect.get(window, "CorvaneNext").chainEdit.can());
    // Who is asked about the others' changes makes theirs all the same.
    await page.evaluate(() =>
      setInterval(() => document.querySelector<HTMLElement>("[data-action=true]")?.click(), 20),
    );
  }
  path = await pages[0]!.evaluate(() => Reflect.get(window, "CorvaneNext").chainPath());
});

afterAll(async () => {
  await Promise.all(browsers?.map(({ discard }) => discard()) ?? []);
  server?.kill("SIGKILL");
  await rm(folder, { recursive: true, force: true, maxRetries: 3 });
});

test(`two people and Merro lose nothing of each other's work (seed ${SEED})`, async () => {
  const writers = [inPage("ann", pages[0]!), inPage("ben", pages[1]!), withoutPage("merro")];
  for (const [at, page] of pages.entries()) await page.route("**/api/**", troubled(chanceFrom(SEED + at)));
  isCalm = false;
  const killed = killServer();
  await Promise.all(writers.map((writer, at) => work(writer, chanceFrom(SEED + 10 + at))));
  await killed;
  isCalm = true;

  const { doc } = await stored();
  expect(Chain.validate(doc).issues.filter(({ level }) => level === "error")).toEqual([]);
  for (const { name, work } of writers) expect([name, workOf(doc, name)]).toEqual([name, work]);

  const [ann] = writers as [Writer];
  await pages[0]!.evaluate(() => Reflect.get(window, "CorvaneNext").reloadChain());
  await pages[0]!.evaluate(() => Reflect.get(window, "CorvaneNext").chainEdit.forget());
  for (const id of ["ann-last", "ann-very-last"]) expect(await ann.make({ op: "lineAdd", fields: { id } })).toBe(true);
  await pages[0]!.evaluate(async () => {
    const editor: ChainEditor = Reflect.get(window, "CorvaneNext").chainEdit;
    while (editor.undoLabel) await editor.undo();
  });
  const undone = await stored();
  for (const { name, work } of writers) expect([name, workOf(undone.doc, name)]).toEqual([name, work]);
});

async function killServer(): Promise<void> {
  for (const count of KILLED_AFTER) {
    await expect.poll(() => acknowledged, { interval: 10 }).toBeGreaterThanOrEqual(count);
    const isGone = once(server, "exit");
    server.kill("SIGKILL");
    await isGone;
    life.abort();
    life = new AbortController();
    await startServer();
  }
}

async function work(writer: Writer, chance: Chance): Promise<void> {
  const { name } = writer;
  for (let at = 0, made = 0; made < CHANGES; at++) {
    const { lots, words } = writer.work;
    const isLot = chance.oneIn(2);
    const text = `${name}-${at}`;
    const change: Made = isLot
      ? { op: "lineAdd", fields: { id: text } }
      : { op: "amend", fields: { event: DEED, [FIELDS[name]]: text } };
    const after = isLot ? { lots: [...lots, text], words } : { lots, words: text };
    if (await settled(writer, after, await writer.make(change))) {
      acknowledged++;
      made++;
      if (writer.undo && chance.oneIn(3)) await settled(writer, { lots, words }, await writer.undo());
    }
    await pause(chance.whole(300));
  }
}

/** What is acknowledged stands; of what nobody can tell, all of it stands or nothing. */
async function settled(writer: Writer, after: Work, answer: boolean | null): Promise<boolean> {
  if (answer) writer.work = after;
  if (answer !== null) return answer;
  const found = workOf((await stored()).doc, writer.name);
  expect([writer.work, after]).toContainEqual(found);
  writer.work = found;
  return false;
}

function workOf({ lines, events }: ChainDoc, name: Name): Work {
  const lots = lines.map(({ id }) => id).filter((id) => id.startsWith(`${name}-`));
  const words = String(events.find(({ id }) => id === DEED)?.[FIELDS[name]] ?? "");
  return { lots, words: words.startsWith(`${name}-`) ? words : "" };
}

function inPage(name: Name, page: Page): Writer {
  const make = ({ op, fields }: Made) =>
    page.evaluate(
      async ([op, fields]) => {
        const editor: ChainEditor = Reflect.get(window, "CorvaneNext").chainEdit;
        try {
          await editor.apply(op, fields as never);
          return true;
        } catch (error) {
          const { message } = error as Error;
          return /please try again|change it again/.test(message) ? false : null;
        }
      },
      [op, fields] as const,
    );
  const undo = () =>
    page.evaluate(async () => {
      const editor: ChainEditor = Reflect.get(window, "CorvaneNext").chainEdit;
      await editor.undo();
      return editor.redoLabel ? true : null;
    });
  return { name, work: { lots: [], words: "" }, make, undo };
}

/** The agent's way: it reads the chain, changes it, and starts again when somebody was faster. */
function withoutPage(name: Name): Writer {
  async function make({ op, fields }: Made): Promise<boolean | null> {
    for (;;) {
      const { doc, mtime } = await stored();
      const change = (Chain.ops as FromOutside)[op](doc, { ...fields, by: "merro" });
      const body = JSON.stringify({ doc: change.doc, base_mtime: mtime });
      const headers = { "Content-Type": "application/json", "X-Corvane-App": "1" };
      const answer = await reach({ method: "PUT", headers, body });
      if (!answer) return null;
      if (answer.status !== 409) return answer.ok;
    }
  }
  return { name, work: { lots: [], words: "" }, make };
}

/** A poor line: some requests never arrive, some answers don't, and some take their time. */
function troubled(chance: Chance): (route: Route) => Promise<void> {
  return async (route) => {
    const luck = isCalm ? 99 : chance.whole(20);
    if (luck === 0) return route.abort();
    if (luck < 5) await pause(chance.whole(150));
    if (luck !== 5) return route.continue().catch(() => {});
    await route.fetch().catch(() => null);
    await route.abort().catch(() => {});
  };
}

/** Node's fetch may miss that a line was cut, and would wait for ever: what a killed server was asked ends with it. */
const reach = (request: RequestInit = {}): Promise<Response | null> =>
  fetch(`http://127.0.0.1:${port}/api/chain?path=${encodeURIComponent(path)}`, {
    ...request,
    signal: life.signal,
  }).catch(() => null);

async function stored(): Promise<{ doc: ChainDoc; mtime: unknown }> {
  for (;;) {
    const text = await (await reach())?.text().catch(() => "");
    if (text) return JSON.parse(text);
    await pause(50); // the server is being started again
  }
}

async function startServer(): Promise<void> {
  const env = { ...process.env, CORVANE_PORT: `${port}`, CORVANE_PROJECTS: join(folder, "projects") };
  server = spawn(process.execPath, ["dist/server/main.mjs"], { env, stdio: ["ignore", "pipe", "inherit"] });
  await new Promise((ready) => server.stdout!.once("data", ready));
}

const pause = (ms: number) => new Promise((done) => setTimeout(done, ms));
