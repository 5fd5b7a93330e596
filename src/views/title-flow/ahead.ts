import type { ChainGraph } from "../../chain/types";
import type { SheetReading } from "./context";
import { type FlowChain, readFlow } from "./reading";
import { readSheet } from "./sheet";

export interface WholeReading {
  chain: FlowChain;
  /** In the order of the chain's own. */
  sheets: SheetReading[];
}

/** A chain and the words of its sheets, read as far as there was time. */
export interface Reading {
  graph: ChainGraph;
  /** Reads a little more. True once all is read. */
  step(): boolean;
  /** Reads what is left. */
  whole(): WholeReading;
}

export function startReading(graph: ChainGraph): Reading {
  const parts = partsOf(graph);
  let read: WholeReading | null = null;
  function step(): boolean {
    read ??= parts.next().value ?? null;
    return read !== null;
  }
  return {
    graph,
    step,
    whole() {
      while (!step());
      return read!;
    },
  };
}

function* partsOf(graph: ChainGraph): Generator<undefined, WholeReading> {
  const chain = yield* readFlow(graph);
  const sheets: SheetReading[] = [];
  for (const sheet of chain.sheets) {
    sheets.push(readSheet(chain, sheet));
    yield;
  }
  return { chain, sheets };
}
