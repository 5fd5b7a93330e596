/** A change by hand, the page's part and the firm's server's: everybody's requests wait for the latter. */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { startServer } from "../server/serve";
import { Chain, loadChainEditing } from "../src/chain";
import type { ChainDoc } from "../src/chain/types";
import { madeUpChain } from "./made/chain";
import { median, type Race, tell, timeOf } from "./shared/figures";

await loadChainEditing();
const folder = mkdtempSync(join(tmpdir(), "corvane-bench-"));
const server = await startServer({ port: 0, projects: join(folder, "projects"), page: folder, samples: folder });

const ask = async (path: string, method = "GET", body?: string) => {
  const headers = { "X-Corvane-App": "1" };
  const answer = await fetch(`http://127.0.0.1:${server.port}/api/${path}`, { method, headers, body });
  if (!answer.ok) throw new Error(await answer.text());
  return answer;
};

const { chain } = await (await ask("projects", "POST", '{"title":"Town"}')).json();
const path = `path=${encodeURIComponent(chain)}`;
let doc: ChainDoc = madeUpChain({ instruments: 2000 });
let mtime: number | undefined;
const event = doc.events[1000]!.id;

/** As the page does it: the chain is saved, copied beside its file, and read again. */
async function change(): Promise<void> {
  doc = Chain.ops.amend!(doc, { event, add_note: `Compared, ${doc.rev}.`, by: "user" }).doc;
  const saved = await ask(`chain?${path}`, "PUT", JSON.stringify({ doc, base_mtime: mtime }));
  ({ mtime } = await saved.json());
  await (
    await ask(`file?path=${encodeURIComponent(`${chain}.history/${doc.rev}.chain`)}`, "PUT", JSON.stringify(doc))
  ).text();
  ({ doc } = await (await ask(`chain?${path}`)).json());
}

/** What the thread was busy for: waiting for the disk holds up nobody. */
async function busyTime(work: () => Promise<void>): Promise<number> {
  const before = performance.eventLoopUtilization();
  await work();
  return performance.eventLoopUtilization(before).active;
}

const times: Race[] = [];
for (let round = 0; round < 15; round++) {
  times.push({ ours: await busyTime(change), reference: await timeOf(() => Chain.build(doc)) });
}
const typical = { ours: median(times.map(({ ours }) => ours)), reference: median(times.map((time) => time.reference)) };
tell("A change by hand to 2,000 instruments, on a server", typical, "Chain.build", 30);
await server.close();
rmSync(folder, { recursive: true });
