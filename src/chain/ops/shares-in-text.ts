import type { ShareEntry } from "../types";

/** "Ann Roe=1/2; Ben Roe=1/2". A share stands after the last mark of its piece: a name may hold one too. */
export function sharesInText(text: string): ShareEntry[] {
  const pieces = text.split(/[;\n]/).map((piece) => piece.trim());
  return pieces.filter(Boolean).map((piece) => {
    const at = Math.max(piece.lastIndexOf("="), piece.lastIndexOf(":"));
    if (at < 0) return { name: piece };
    const share = piece.slice(at + 1).trim();
    return { name: piece.slice(0, at).trim(), ...(share && { share }) };
  });
}
