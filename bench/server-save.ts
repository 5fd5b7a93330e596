/** A change by hand, the page's part and the firm's server's: everybody's requests wait for the latter. */
import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { monitorEventLoopDelay, performance } from "node:perf_hooks";
import { Worker } from "node:worker_threads";
import { startServer } from "../server/serve";
import { loadChainEditing } from "../src/chain";
import type { ChainDoc } from "../src/chain/types";
import { madeUpChain } from "./made/chain";
import { median, type Race, tell, tellWithin, timeOf } from "./shared/figures";

const Chain = await loadChainEditing();
const folder = mkdtempSync(join(tmpdir(), "corvane-bench-"));
const server = await startServer({ port: 0, projects: join(folder, "projects"), page: folder, samples: folder });

/** The page's own work is done elsewhere: on this thread is the server alone. */
const page = new Worker(
  `const { parentPort } = require("node:worker_threads");
  parentPort.on("message", async ({ url, ...request }) => {
    const answer = await fetch(url, { ...request, headers: { "X-Corvane-App": "1" } });
    const bytes = await answer.arrayBuffer();
    parentPort.postMessage({ ok: answer.ok, bytes }, [bytes]);
  });`,
  { eval: true },
);

async function ask(path: string, method = "GET", body?: ArrayBuffer): Promise<ArrayBuffer> {
  page.postMessage({ url: `http://127.0.0.1:${server.port}/api/${path}`, method, body }, body ? [body] : []);
  const [{ ok, bytes }] = await once(page, "message");
  if (!ok) throw new Error(new TextDecoder().decode(bytes));
  return bytes;
}

const packed = (json: unknown): ArrayBuffer => new TextEncoder().encode(JSON.stringify(json)).buffer;
const unpacked = (bytes: ArrayBuffer) => JSON.parse(new TextDecoder().decode(bytes));

const { chain } = unpacked(await ask("projects", "POST", packed({ title: "Town" })));
const path = `path=${encodeURIComponent(chain)}`;
let doc: ChainDoc = madeUpChain({ instruments: 2000 });
let mtime: number | undefined;
const event = doc.events[1000]!.id;

/** As the page does it: the chain is saved, copied beside its file, and read again. */
async function change(): Promise<{ busy: number; longest: number }> {
  doc = Chain.ops.amend!(doc, { event, add_note: `Compared, ${doc.rev}.`, by: "user" }).doc;
  const [save, copy] = [packed({ doc, base_mtime: mtime }), packed(doc)];
  const turns = monitorEventLoopDelay({ resolution: 1 });
  const before = performance.eventLoopUtilization();
  turns.enable();
  const saved = await ask(`chain?${path}`, "PUT", save);
  await ask(`file?path=${encodeURIComponent(`${chain}.history/${doc.rev}.chain`)}`, "PUT", copy);
  const read = await ask(`chain?${path}`);
  turns.disable();
  // What the thread was busy for: waiting for the disk holds up nobody.
  const busy = performance.eventLoopUtilization(before).active;
  ({ mtime } = unpacked(saved));
  ({ doc } = unpacked(read));
  return { busy, longest: turns.max / 1e6 };
}

const times: Race[] = [];
const waits: number[] = [];
for (let round = 0; round < 15; round++) {
  const { busy, longest } = await change();
  times.push({ ours: busy, reference: await timeOf(() => Chain.build(doc)) });
  waits.push(longest);
}
const typical = { ours: median(times.map(({ ours }) => ours)), reference: median(times.map((time) => time.reference)) };
tell("A change by hand to 2,000 instruments, on a server", typical, "Chain.build", 30);
tellWithin("Others' requests wait for it at a time", median(waits), 200);
await page.terminate();
await server.close();
rmSync(folder, { recursive: true });
