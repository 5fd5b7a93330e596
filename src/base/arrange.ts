/**
 * Puts these elements and no others into the box. One that is in its place isn't touched: it keeps the focus, and no
 * screen reader reads it again.
 */
export function arrange(box: HTMLElement, wanted: readonly HTMLElement[]): void {
  const kept = new Set<ChildNode>(wanted);
  for (const node of [...box.childNodes]) if (!kept.has(node)) node.remove();
  let at = box.firstChild;
  for (const element of wanted) {
    if (element === at) at = at.nextSibling;
    else box.insertBefore(element, at);
  }
}
