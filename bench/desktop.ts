/** What the desktop app does while its owner works on: none of it may be felt. */
import { createHash } from "node:crypto";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { createStore } from "../src/desktop/documents/store";
import { bodyOf } from "../src/desktop/web/demo";
import { pageCosts } from "../src/desktop/web/page/cost-words";
import { leaving, newKnown } from "../src/desktop/web/secrets";
import type { CapturedRequest, Tab } from "../src/desktop/web/types";
import { tellWithin, typicalTime } from "./shared/figures";

const root = await mkdtemp(join(tmpdir(), "corvane-bench-"));
const documents = Array.from({ length: 5000 }, (_, i) => ({
  sha: createHash("sha256").update(`${i}`).digest("hex"),
  ext: "pdf",
  path: `${i}`,
  name: `Deed ${i}`,
}));
let index = "";
const options = {
  visibleDir: root,
  fallbackDir: root,
  readIndex: async () => index,
  writeIndex: async (text: string) => void (index = text),
  fetchDoc: async ({ path }: { path: string }) => ({ bytes: Buffer.from(path) }),
};
const store = createStore(options);
await store.want("a|/c", "Farm", documents, "");
while ((await store.size()).count < documents.length) await new Promise((later) => setTimeout(later, 100));
const shas = documents.map(({ sha }) => sha);
const have = await typicalTime(async () => {
  if ((await store.have(shas)).names.length !== shas.length) throw new Error("Some aren't there.");
});
tellWithin("5,000 kept documents found", have, 200);
await rm(root, { recursive: true });

const form = Array.from({ length: 100 }, (_, i) => ({ name: `f${i}`, value: `value ${i}` }));
const requests = Array.from(
  { length: 300 },
  (_, i): CapturedRequest => ({
    method: "POST",
    url: `https://x.example/${i}`,
    type: "xhr",
    body: "form",
    after: 0,
    form,
  }),
);
const tab = { secret: new Map(), plain: new Set(), known: newKnown("key") } as unknown as Tab;
const judged = await typicalTime(() => requests.map(leaving(tab).request));
tellWithin("300 requests of 100 fields judged as they leave", judged, 500);

const parts = [{ bytes: Buffer.from(`--b\n${'name="a"\n'.repeat(7000)}`) }] as Parameters<typeof bodyOf>[0];
tellWithin("A body that a page made to take long", await typicalTime(() => bodyOf(parts)), 10);

const priced = "Howe to Lane, Consideration: $250,000.00, lot $5 ".repeat(20_000);
tellWithin("A page of 1,000,000 letters read for its prices", await typicalTime(() => pageCosts(priced)), 300);
