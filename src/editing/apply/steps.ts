/** What Undo and Redo can go back to. */
import type { ChainDoc } from "../../chain/types";

export interface Step {
  label: string;
  before: Kept;
  after: Kept;
  /** When it was made or last moved, in milliseconds since 1970. */
  at: number;
}

/** A document as the texts of its records. A hundred steps share what they have in common. */
type Kept = readonly [name: string, text: string | readonly string[]][];

export interface Steps {
  readonly undo: Step[];
  readonly redo: Step[];
  made(label: string, before: ChainDoc, after: ChainDoc): void;
}

const MOST = 100;

export function createSteps(): Steps {
  const texts = new Map<string, string>();
  const undo: Step[] = [];
  const redo: Step[] = [];

  function textOnce(value: unknown): string {
    const text = JSON.stringify(value) ?? "null";
    const known = texts.get(text);
    if (known === undefined) texts.set(text, text);
    return known ?? text;
  }

  /** The log of revisions goes on whatever is taken back, so it isn't kept. */
  const kept = ({ revisions: _, ...doc }: ChainDoc): Kept =>
    Object.entries(doc)
      .filter(([, value]) => value !== undefined)
      .map(([name, value]) => [name, Array.isArray(value) ? value.map(textOnce) : textOnce(value)]);

  return {
    undo,
    redo,
    made(label, before, after) {
      undo.push({ label, before: kept(before), after: kept(after), at: Date.now() });
      if (undo.length > MOST) undo.shift();
      redo.length = 0;
    },
  };
}

export function restored(kept: Kept): ChainDoc {
  const valueIn = (text: string | readonly string[]) =>
    JSON.parse(typeof text === "string" ? text : `[${text.join(",")}]`);
  return Object.fromEntries(kept.map(([name, text]) => [name, valueIn(text)])) as ChainDoc;
}
