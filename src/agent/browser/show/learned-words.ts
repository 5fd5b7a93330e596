import type { Learned } from "../../sources/types";
import { learnedSentence } from "../../sources/words";
import { wordsOf } from "./kinds";

export type { Learned };

/** What the agent made of a site it was shown, in this window's own words for its kind. */
export function learnedWords(learned: Learned | null | undefined, kind?: string): string {
  const { site, thing } = wordsOf(kind);
  return learnedSentence(learned, true, [site, thing]);
}
