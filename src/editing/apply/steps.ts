/** What Undo and Redo can go back to. */
import { isRecord, listOf } from "../../base";
import type { ChainDoc } from "../../chain/types";
import { sameValue } from "../differences/same-value";
import type { Applied } from "../types";

export interface Step {
  label: string;
  before: ChainDoc;
  after: ChainDoc;
  /** When the user made it, or last took it back or again, in milliseconds since 1970: saving it may take long. */
  at: number;
  /** What was said as it was made. */
  notice?: Pick<HTMLElement, "remove">;
}

export type OwnChange = Pick<Applied, "madeOn" | "doc">;

export interface Steps {
  readonly undo: Step[];
  readonly redo: Step[];
  made(label: string, before: ChainDoc, after: ChainDoc, at: number): void;
  /** What the user changed, took back and made again from then on, in that order. */
  since(then: number): OwnChange[];
}

const MOST = 100;

export function createSteps(): Steps {
  const undo: Step[] = [];
  const redo: Step[] = [];

  return {
    undo,
    redo,
    made(label, before, after, at) {
      const twins = twinsOf(before, undo.at(-1)?.after);
      undo.push({ label, before: sharing(before, twins), after: sharing(after, twins), at });
      if (undo.length > MOST) undo.shift();
      redo.length = 0;
    },
    since(then) {
      const back = redo.map(({ before, after, at }) => ({ before: after, after: before, at }));
      const all = [...undo, ...back].filter(({ at }) => at >= then).sort((a, b) => a.at - b.at);
      return all.map(({ before, after }) => ({ madeOn: before, doc: after }));
    },
  };
}

/**
 * Each record that the last step holds in the same words. Every save reads the whole chain anew, and a hundred chains of
 * their own would fill the page's memory.
 */
function twinsOf(doc: ChainDoc, last: ChainDoc | undefined): ReadonlyMap<unknown, unknown> {
  const held = new Map(recordsOf(last).map((record) => [record.id, record]));
  const pairs = recordsOf(doc).map((record) => [record, held.get(record.id)] as const);
  return new Map(pairs.filter(([record, twin]) => twin && sameValue(record, twin)));
}

const recordsOf = (doc: ChainDoc | undefined) =>
  Object.values(doc ?? {})
    .flatMap(listOf)
    .filter(isRecord);

/** The log of revisions goes on whatever is taken back, so it isn't kept. */
function sharing({ revisions: _, ...doc }: ChainDoc, twins: ReadonlyMap<unknown, unknown>): ChainDoc {
  const shared = (value: unknown) =>
    Array.isArray(value) ? value.map((record) => twins.get(record) ?? record) : value;
  return Object.fromEntries(Object.entries(doc).map(([name, value]) => [name, shared(value)])) as ChainDoc;
}
