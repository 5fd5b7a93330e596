/** A chain of title read into its graph, with everything wrong in it as issues. */
import type { ChainGraph, EventRecord, Issue } from "../types";

export function build(doc: unknown): ChainGraph {
  throw new Error("not built yet");
}

export function validate(doc: unknown): { ok: boolean; issues: Issue[] } {
  throw new Error("not built yet");
}

export function sameDayOrder(a: EventRecord, b: EventRecord): number {
  throw new Error("not built yet");
}
