/** The chain of title: every change by hand builds it at least twice, so building sets the feel of editing. */
import { Chain } from "../src/chain";
import type { ChainDoc } from "../src/chain/types";
import { madeUpChain } from "./made/chain";
import { median, tell, timeOf } from "./shared/figures";

const perInstrument: number[] = [];
for (const [instruments, rounds] of [
  [2000, 21],
  [20_000, 9],
  [100_000, 5],
] as const) {
  const { parse, build, amend } = await timesOf(madeUpChain({ instruments }), rounds);
  const of = `${instruments.toLocaleString("en")} instruments`;
  tell(`Chain.build of ${of}`, { ours: build, reference: parse }, "JSON.parse", 6);
  tell(`ops.amend of ${of}`, { ours: amend, reference: build }, "Chain.build", 3);
  perInstrument.push(build / instruments);
}
const [few, , many] = perInstrument;
tell("One instrument's part of 100,000, in µs", { ours: many! * 1000, reference: few! * 1000 }, "of 2,000", 2);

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
