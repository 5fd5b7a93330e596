import { type ChildProcess, spawn } from "node:child_process";
import { writeFileSync } from "node:fs";
import { mkdir, mkdtemp, readdir, readFile, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { build } from "vite";
import { afterAll, beforeAll, expect, test } from "vitest";

const ROUNDS = 25;
const FILE = "/outbox/deedmaps/job/job.deedmap";
let folder: string;
let server: ChildProcess | undefined;

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), "corvane-killed-"));
  await build({
    configFile: false,
    logLevel: "error",
    ssr: { noExternal: true },
    build: { ssr: "server/main.ts", outDir: folder, rolldownOptions: { output: { entryFileNames: "main.mjs" } } },
  });
}, 60_000);

afterAll(async () => {
  server?.kill("SIGKILL");
  await rm(folder, { recursive: true, force: true });
});

test("a server killed in the middle of a save leaves the old file or the new one, whole", async () => {
  let known = { round: -1 }; // the newest save that was answered
  let cutShort = 0;
  for (let round = 0; round < ROUNDS; round++) {
    const address = await start();
    const gone = new AbortController();
    let saving = () => {};
    const underWay = new Promise<void>((resolve) => (saving = resolve)); // however busy the machine is
    const saves = savesOf(round, address, gone.signal, (answered) => {
      known = { round: answered };
      saving();
    });
    await underWay;
    await new Promise((resolve) => setTimeout(resolve, (round * 7) % 40));
    await kill();
    // Node's fetch may miss that a line was cut before it was quite up, and would wait for its answer for ever.
    const patience = setTimeout(() => gone.abort(), 1000);
    await saves;
    clearTimeout(patience);
    if ((await readdir(join(folder, "projects/.saving"))).length > 0) cutShort += 1;

    const text = await readFile(join(folder, "projects/deedmaps/job/job.deedmap"), "utf8").catch(() => null);
    if (text === null) expect(known.round).toBe(-1);
    else {
      const { n, filling } = JSON.parse(text);
      expect(filling).toBe(`${n}`.repeat(100_000));
      expect(n).toBeGreaterThanOrEqual(known.round);
    }
  }
  expect(cutShort).toBeGreaterThan(0);
}, 180_000); // each round starts a server, which takes seconds on a busy machine

test("a server killed while it deletes a project for ever leaves it whole to be restored, or gone", async () => {
  const deleted = join(folder, "projects/.deleted/1-job");
  let gone = 0;
  for (let round = 0; round < 8; round++) {
    await mkdir(deleted, { recursive: true });
    for (let n = 0; n < 2000; n++) writeFileSync(join(deleted, `${n}.deedmap`), "{}");
    const address = await start();
    const headers = { "X-Corvane-App": "1" };
    const asked = fetch(`${address}/api/projects/deleted?all=1`, { method: "DELETE", headers }).catch(() => {});
    await new Promise((resolve) => setTimeout(resolve, 5 + round * 10));
    await kill();
    await Promise.race([asked, new Promise((resolve) => setTimeout(resolve, 1000))]);
    const left = await readdir(deleted).catch(() => []);
    expect([0, 2000]).toContain(left.length);
    if (left.length === 0) gone += 1;
  }
  expect(gone).toBeGreaterThan(0);
}, 120_000);

async function kill(): Promise<void> {
  const ended = new Promise((resolve) => server!.once("exit", resolve));
  server!.kill("SIGKILL");
  await ended;
}

/** One save after another until the server is gone. */
async function savesOf(
  round: number,
  address: string,
  signal: AbortSignal,
  answered: (n: number) => void,
): Promise<void> {
  for (let n = round * 1000; ; n++) {
    const body = JSON.stringify({ n, filling: `${n}`.repeat(100_000) });
    const path = `${address}/api/file?path=${encodeURIComponent(FILE)}`;
    try {
      const answer = await fetch(path, { method: "PUT", headers: { "X-Corvane-App": "1" }, body, signal });
      if (!answer.ok) throw new Error(await answer.text());
      answered(n);
    } catch {
      return;
    }
  }
}

async function start(): Promise<string> {
  const env = { ...process.env, CORVANE_PORT: "0", CORVANE_PROJECTS: join(folder, "projects") };
  server = spawn(process.execPath, [join(folder, "main.mjs")], { env, stdio: ["ignore", "pipe", "inherit"] });
  for await (const text of server.stdout!) {
    const address = /http:\/\/localhost:\d+/.exec(String(text));
    if (address) return address[0].replace("localhost", "127.0.0.1");
  }
  throw new Error("The server didn't start.");
}
