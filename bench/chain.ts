/** The chain of title: every change by hand builds it at least twice, so building sets the feel of editing. */
import { loadChainEditing } from "../src/chain";
import type { ChainDoc } from "../src/chain/types";
import { madeUpChain } from "./made/chain";
import { median, race, tell, timeOf } from "./shared/figures";

const Chain = await loadChainEditing();

for (const [instruments, rounds] of [
  [2000, 21],
  [20_000, 9],
  [100_000, 5],
] as const) {
  const { parse, build, amend } = await timesOf(madeUpChain({ instruments }), rounds);
  const of = `${instruments.toLocaleString("en")} instruments`;
  tell(`Chain.build of ${of}`, { ours: build, reference: parse }, "JSON.parse", 6);
  tell(`ops.amend of ${of}`, { ours: amend, reference: build }, "Chain.build", 3);
}

const county = madeUpChain({ instruments: 100_000 });
const towns = Array.from({ length: 50 }, (_, seed) => madeUpChain({ instruments: 2000, seed }));
const growing = await race(
  () => Chain.build(county),
  () => towns.map((town) => Chain.build(town).events.size),
  5,
);
tell("Chain.build of 100,000 instruments", growing, "of 50 times 2,000", 2);

const [whole, half] = [3000, 1500].map((instruments) => Chain.build(madeUpChain({ instruments })));
const sheets = await race(
  () => Chain.titleSheets(whole!),
  () => Chain.titleSheets(half!),
);
tell("Title Flow's sheets of 3,000 instruments", sheets, "of 1,500", 3);

const [many, few] = [60, 30].map(lotsApart);
const meeting = await race(
  () => Chain.meetings(many!),
  () => Chain.meetings(few!),
);
tell(`${Chain.meetings(many!).length} meetings of 60 lots, 20 deeds each`, meeting, "of 30 lots", 5);

/** Their deeds don't say that one came out of the other, so each one's first grantor may be another's owner. */
function lotsApart(lots: number): ChainDoc {
  const doc = madeUpChain({ instruments: 20 * lots, lots });
  for (const line of doc.lines) line.from = null;
  return doc;
}

async function timesOf(doc: ChainDoc, rounds: number) {
  const text = JSON.stringify(doc);
  const errors = Chain.validate(doc).issues.filter(({ level }) => level === "error");
  if (errors.length) throw new Error(`The made-up chain has errors: ${JSON.stringify(errors.slice(0, 3))}`);
  const event = doc.events[doc.events.length >> 1]!.id;

  const times: Record<"parse" | "build" | "amend", number>[] = [];
  for (let round = 0; round < rounds; round++) {
    let read = doc;
    times.push({
      parse: await timeOf(() => (read = JSON.parse(text))),
      build: await timeOf(() => Chain.build(read)),
      amend: await timeOf(() => Chain.ops.amend!(read, { event, add_note: "Compared with the plan.", by: "user" })),
    });
  }
  const typical = (of: "parse" | "build" | "amend") => median(times.map((time) => time[of]));
  return { parse: typical("parse"), build: typical("build"), amend: typical("amend") };
}
