import { together } from "../../../base";
import { Chain } from "../../../chain";

/** Why a deed can't convey somebody's share: they hold none. Empty where they do, or where nobody is known to. */
export function notTheirs(holder: string, owners: readonly string[]): string {
  if (!holder || !owners.length || owners.some((owner) => isAmong(holder, owner))) return "";
  const whose = owners.length > 1 ? `Its shares are held by ${together(owners)}.` : `Its owner is ${owners[0]}.`;
  return `"${holder}" holds no share of this lot. ${whose}`;
}

function isAmong(holder: string, owner: string): boolean {
  return Chain.nameLikeness(owner, holder) !== "none" || hasWords(owner, holder);
}

/** Whether a name holds every word of another, in whatever order and with whatever marks between them. */
export function hasWords(name: string, other: string): boolean {
  const wordsIn = (text: string): string[] => text.toLowerCase().match(/[\p{L}\p{N}]+/gu) ?? [];
  const words = wordsIn(name);
  return wordsIn(other).every((word) => words.includes(word));
}
