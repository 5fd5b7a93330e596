import { nextTurn } from "../../base";
import type { ChainDoc } from "../../chain/types";

/** So much text takes a few milliseconds to write and to hand to the browser. */
const IN_ONE_TURN = 200_000;

/** A chain exactly as `JSON.stringify` writes it, a part at a time: a large one would hold up the page. */
export async function jsonOf(doc: ChainDoc): Promise<Blob> {
  const written: Blob[] = [];
  let text = "";
  for (const part of partsOf(doc)) {
    text += part;
    if (text.length < IN_ONE_TURN) continue;
    written.push(new Blob([text]));
    text = "";
    await nextTurn();
  }
  return new Blob([...written, text]);
}

/** Its lists are long: each record of one is a part. */
function* partsOf(doc: ChainDoc): Generator<string> {
  let before = "{";
  for (const [name, value] of Object.entries(doc)) {
    if (value === undefined) continue;
    yield `${before}${JSON.stringify(name)}:`;
    if (Array.isArray(value)) yield* itemsOf(value);
    else yield JSON.stringify(value);
    before = ",";
  }
  yield before === "{" ? "{}" : "}";
}

function* itemsOf(list: readonly unknown[]): Generator<string> {
  let before = "[";
  for (const item of list) {
    yield before + (JSON.stringify(item) ?? "null");
    before = ",";
  }
  yield before === "[" ? "[]" : "]";
}
