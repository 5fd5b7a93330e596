/** Longer words beside a box are no label. */
export const MOST = 160;
const HOLDS = "select, textarea, button, script, style, [contenteditable]";

/** What an element says, without what lists and boxes hold. */
export function wordsIn(element: Element | null): string {
  if (!element) return "";
  const words: string[] = [];
  const walk = element.ownerDocument.createTreeWalker(element, NodeFilter.SHOW_TEXT);
  while (walk.nextNode() && words.length < 100) {
    const { nodeValue, parentElement } = walk.currentNode;
    if (/[\p{L}\p{N}]/u.test(nodeValue ?? "") && !parentElement?.closest(HOLDS)) words.push(nodeValue!.trim());
  }
  return words.join(" ").slice(0, MOST);
}
