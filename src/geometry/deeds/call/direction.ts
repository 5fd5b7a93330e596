import { itemsOf } from "../words/items";

/** Whether the direction word at `at` names a side of the land ("the westerly line"), and not the call's way ("in a westerly direction"). */
export function namesSide(text: string, at: number, len: number): boolean {
  return itemsOf(text).some((item) => item.kind === "way" && item.isSide && item.at < at + len && item.end > at);
}

/** The side of the land that the text names, as written: "westerly line". */
export function sideNamed(text: string): string | null {
  const side = itemsOf(text).find((item) => item.kind === "way" && item.isSide);
  if (!side) return null;
  const [, next = ""] = /^(\s+(?!(?:and|or)\b)[a-z]+(?:[ -]lines?\b)?)/i.exec(text.slice(side.end)) ?? [];
  return side.text + next;
}
