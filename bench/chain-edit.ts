/** A change to the chain by hand: checked, saved, copied beside the chain, read again, and kept for Undo. */
import { Chain } from "../src/chain";
import { createEditor } from "../src/editing/apply";
import { openChain } from "../src/editing/open-chain.fixture";
import { madeUpChain } from "./made/chain";
import { race, tell, tellWithin } from "./shared/figures";

const INSTRUMENTS = 5000;
const CHANGES = 100;

const doc = madeUpChain({ instruments: INSTRUMENTS });
for (const event of doc.events) {
  const annotations = Array.from({ length: 10 }, (_, at) => ({
    id: `n${at + 1}`,
    page: 1,
    quote: `thence northerly ${at} rods to a stake and stones`,
    rects: [[0.1, at / 20, 0.9, at / 20 + 0.03]] as [[number, number, number, number]],
    target: { kind: "line", ids: [`l${at}`] },
    certainty: "direct",
  }));
  event.documents = [{ path: `../library/${event.id}.pdf`, sha256: event.id, pages: 2, annotations }];
}

const chain = openChain(doc);
const editor = createEditor(chain.deps);
const event = doc.events[INSTRUMENTS >> 1]!.id;
const build = () => Chain.build(chain.deps.current()!.doc!);
let count = 0;

async function change(): Promise<void> {
  await editor.apply("amend", { event, notes: `Compared with the plan, ${++count}.` });
  chain.files.clear(); // the copies are the store's
}

// The store is part of it: it writes the chain and its copy as text, and reads it again.
const of = `${INSTRUMENTS.toLocaleString("en")} annotated instruments`;
tell(`A change by hand to ${of}`, await race(change, build), "Chain.build", 20);
tell("Undo", await race(editor.undo, build, 5), "Chain.build", 20);

const held = heap();
const another = JSON.parse(JSON.stringify(doc));
const one = heap() - held;
editor.forget();
const before = heap();
for (let at = 0; at < CHANGES; at++) await change();
tellWithin(`Kept for Undo after ${CHANGES} changes`, (heap() - before) / one, 3, "chains");
if (another.events.length !== INSTRUMENTS) throw new Error("The chain to compare with is gone.");

function heap(): number {
  (globalThis as { gc?(): void }).gc?.();
  return process.memoryUsage().heapUsed;
}
