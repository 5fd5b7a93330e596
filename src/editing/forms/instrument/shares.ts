/** An instrument's undivided shares as a form writes them: "Ann Roe = 1/2; Ben Roe = 1/2". */
import { isRecord, listOf } from "../../../base";
import { Chain, textOf } from "../../../chain";

export function sharesString(shares: unknown): string {
  const named = listOf(shares)
    .filter(isRecord)
    .filter(({ name }) => name);
  return named.map(({ name, share }) => `${textOf(name)}${textOf(share) && ` = ${textOf(share)}`}`).join("; ");
}

/** What was typed, written the same way; or what is wrong with it. */
export function readShares(text: string): { text: string } | { error: string } {
  const shares = sharesIn(text);
  const unread = shares.find(({ share }) => share && !Chain.parseShare(share));
  if (unread) {
    const { name, share } = unread;
    return { error: `The share "${share}" (${name}) can't be read: write it like 1/2, one-third or 25%.` };
  }
  if (shares.length < 2) return { error: TOO_FEW };
  if (!Chain.sharesOf({ shares })) return { error: "The shares add up to more than the whole lot." };
  return { text: sharesString(shares) };
}

export function sharesIn(text: string): { name: string; share?: string }[] {
  const pieces = text.split(/\s*;\s*|\n/).map((piece) => piece.trim());
  return pieces.filter(Boolean).map(holderIn);
}

/** The share stands after the last mark: a name may hold one too. */
function holderIn(piece: string): { name: string; share?: string } {
  const at = Math.max(piece.lastIndexOf("="), piece.lastIndexOf(":"));
  return at < 0 ? { name: piece } : { name: piece.slice(0, at).trim(), share: piece.slice(at + 1).trim() };
}

const TOO_FEW =
  "List two or more holders and their shares, separated by semicolons (the grantor too, if they keep one).";
