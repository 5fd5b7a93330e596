/** A streaming reply's drawing as it stands in the page: its class, and each child with the markup it was drawn as. */
export interface Drawn {
  cls: string;
  children: { node: ChildNode; markup: string }[];
}

/** The drawing whose nodes are in the page, or are put there next. */
export const drawnAs = (el: HTMLElement): Drawn => ({
  cls: el.className,
  children: [...el.childNodes].map((node) => ({ node, markup: (node as Element).outerHTML ?? node.textContent })),
});

/**
 * Puts into the page only what a new drawing has otherwise than the last one, so that selections, opened folds and the
 * pointer's place stay wherever nothing changed. `last` is a part that always stands at the end. True when anything did.
 */
export function redraw(el: HTMLElement, before: Drawn, now: Drawn, last: Node | null): boolean {
  const old = before.children;
  const fresh = now.children;
  const shorter = Math.min(old.length, fresh.length);
  let head = 0;
  while (head < shorter && old[head]!.markup === fresh[head]!.markup) head++;
  let tail = 0;
  while (tail < shorter - head && old.at(-1 - tail)!.markup === fresh.at(-1 - tail)!.markup) tail++;

  const gone = old.slice(head, old.length - tail);
  const come = fresh.slice(head, fresh.length - tail);
  now.children = [...old.slice(0, head), ...come, ...old.slice(old.length - tail)];
  if (!gone.length && !come.length && before.cls === now.cls) return false;

  el.className = now.cls;
  const next = old[old.length - tail]?.node ?? (last?.parentNode === el ? last : null);
  for (const [place, { node }] of come.entries()) keepFolds(gone[place]?.node, node);
  for (const { node } of gone) node.remove();
  for (const { node } of come) el.insertBefore(node, next);
  return true;
}

/** A fold that the reader opened or closed stays so while it is the same fold. */
function keepFolds(from: ChildNode | undefined, to: ChildNode): void {
  const [before, now] = [from, to].map(foldsOf);
  now!.forEach((fold, place) => {
    const was = before![place];
    if (was && labelOf(was) === labelOf(fold)) fold.open = was.open;
  });
}

function foldsOf(node: ChildNode | undefined): HTMLDetailsElement[] {
  if (!(node && "querySelectorAll" in node)) return [];
  const element = node as HTMLElement;
  const inside = [...element.querySelectorAll("details")];
  return element.matches("details") ? [element as HTMLDetailsElement, ...inside] : inside;
}

const labelOf = (fold: HTMLDetailsElement): string => fold.querySelector("summary")?.textContent ?? "";
