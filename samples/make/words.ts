/** A document's words, some of which say what they name: a corner, a boundary line, a lot, or a party to an instrument. */
import type { AnnotationTarget } from "../../src/chain/types";
import { type Certainty, cornerAt, type Edge } from "./land";

export interface Naming {
  words: string;
  target: AnnotationTarget;
  certainty: "direct" | "approximate" | "uncertain";
}

export type Words = (string | Naming)[];

/** A template for words: what stands in braces may be words, a naming, or several of both. */
export const say = (texts: TemplateStringsArray, ...between: (string | Naming | Words)[]): Words =>
  texts.flatMap((text, i) => [text, ...(i < between.length ? [between[i]!].flat() : [])]);

export const plain = (words: Words): string =>
  words.map((part) => (typeof part === "string" ? part : part.words)).join("");

/** How directly words name a thing goes with how surely the map could draw it. */
const directness = (certainty: Certainty) => (certainty === "certain" ? "direct" : certainty);

export function corner(key: string): Naming {
  const { id, words, certainty } = cornerAt(key);
  return { words, target: { kind: "monument", ids: [id] }, certainty: directness(certainty) };
}

export function course(words: string, along: readonly Edge[]): Naming {
  if (!along.length) throw new Error(`No boundary line runs where the deed says "${words}"`);
  return {
    words,
    target: { kind: "line", ids: along.map(({ id }) => id) },
    certainty: directness(along[0]!.certainty),
  };
}

export const parcel = (words: string, line: string): Naming => ({
  words,
  target: { kind: "parcel", ids: [line] },
  certainty: "direct",
});

export const party = (words: string, role: "grantor" | "grantee", event: string): Naming => ({
  words,
  target: { kind: "name", ids: [event], role },
  certainty: "direct",
});
