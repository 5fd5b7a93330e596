import { wordsOf } from "./kinds";

/** What the agent made of a site it was shown, by Corvane's own checks. */
export interface Learned {
  state?: string;
  /** In epoch seconds. */
  at?: number;
  /** "said": the success rests on the agent's own word. */
  how?: string;
  why?: string;
}

export function learnedWords(learned: Learned | null | undefined, kind?: string): string {
  const { site, thing } = wordsOf(kind);
  const { state, at = 0, how, why } = learned ?? {};
  const date = () =>
    new Date(at * 1000).toLocaleDateString(undefined, { month: "long", day: "numeric", year: "numeric" });
  if (state === "learning") return `Merro is learning this ${site} from what you showed it on ${date()}.`;
  if (state === "failed") {
    return `Merro couldn't repeat it: ${(why || "a step didn't work").replace(/[.\s]+$/, "")}. Show Merro again?`;
  }
  if (state !== "learned") return "";
  return how === "said"
    ? `Merro says it learned this ${site} on ${date()}: it says its own test found the same ${thing}.`
    : `Merro learned this ${site} on ${date()}: its own test found the same ${thing}.`;
}
