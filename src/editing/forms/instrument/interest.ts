import { together } from "../../../base";
import { Chain } from "../../../chain";

/** Why a deed can't convey somebody's share: they hold none. Empty where they do, or where nobody is known to. */
export function notTheirs(holder: string, owners: readonly string[]): string {
  if (!holder || !owners.length || owners.some((owner) => isAmong(holder, owner))) return "";
  const whose = owners.length > 1 ? `Its shares are held by ${together(owners)}.` : `Its owner is ${owners[0]}.`;
  return `"${holder}" holds no share of this lot. ${whose}`;
}

function isAmong(holder: string, owner: string): boolean {
  const named = new Set(wordsIn(owner));
  return Chain.nameLikeness(owner, holder) !== "none" || wordsIn(holder).every((word) => named.has(word));
}

/** In small letters, without the marks between them. */
export const wordsIn = (name: string): string[] => name.toLowerCase().match(/[\p{L}\p{N}]+/gu) ?? [];
