/** A part of a reply's drawing. What it was drawn as tells whether a newer drawing has the same. */
export interface Piece {
  markup: string;
  /** The same nodes each time. */
  nodes(): readonly ChildNode[];
}

/**
 * A job's reply is long, and its turns that have ended don't change: only what isn't in the page yet is turned into
 * elements. In a reply that is safe to show nothing else can look like a turn.
 */
export function piecesOf(html: string): Piece[] {
  if (html.startsWith(TURN)) return html.split(BEFORE_TURN).map((markup) => later(markup, () => parsed(markup)));
  return parsed(html).map(pieceOf);
}

export const pieceOf = (node: ChildNode): Piece => ({
  markup: (node as Element).outerHTML ?? node.textContent,
  nodes: () => [node],
});

const TURN = '<section class="gc-turn">';
const BEFORE_TURN = new RegExp(`(?=${TURN})`);

function later(markup: string, make: () => ChildNode[]): Piece {
  let made: ChildNode[] | null = null;
  return { markup, nodes: () => (made ??= make()) };
}

function parsed(html: string): ChildNode[] {
  const template = document.createElement("template");
  template.innerHTML = html;
  return [...template.content.childNodes];
}

/**
 * Puts into the page only what a new drawing has otherwise than the last one, so that selections, opened folds and the
 * pointer's place stay wherever nothing changed. `last` is what stands behind them. Answers the drawing as it then stands
 * in the page.
 */
export function redraw(el: HTMLElement, old: readonly Piece[], now: readonly Piece[], last: Node | null): Piece[] {
  const shorter = Math.min(old.length, now.length);
  let head = 0;
  while (head < shorter && old[head]!.markup === now[head]!.markup) head++;
  let tail = 0;
  while (tail < shorter - head && old.at(-1 - tail)!.markup === now.at(-1 - tail)!.markup) tail++;

  const [before, after] = [old.slice(0, head), old.slice(old.length - tail)];
  const gone = old.slice(head, old.length - tail).flatMap((piece) => piece.nodes());
  const come = now.slice(head, now.length - tail);
  const fresh = come.flatMap((piece) => piece.nodes());
  const next = after.flatMap((piece) => piece.nodes())[0] ?? (last?.parentNode === el ? last : null);
  for (const [place, node] of fresh.entries()) keepFolds(gone[place], node);
  for (const node of gone) node.remove();
  for (const node of fresh) el.insertBefore(node, next);
  return [...before, ...come, ...after];
}

/** A fold that the reader opened or closed stays so while it is the same fold. `isKept`: only these. */
export function keepFolds(
  from: ChildNode | undefined,
  to: ChildNode,
  isKept = (_was: HTMLElement, _now: HTMLElement) => true,
): void {
  const [before, now] = [from, to].map(foldsOf);
  now!.forEach((fold, place) => {
    const was = before![place];
    if (was && labelOf(was) === labelOf(fold) && isKept(was, fold)) fold.open = was.open;
  });
}

function foldsOf(node: ChildNode | undefined): HTMLDetailsElement[] {
  if (!(node && "querySelectorAll" in node)) return [];
  const element = node as HTMLElement;
  const inside = [...element.querySelectorAll("details")];
  return element.matches("details") ? [element as HTMLDetailsElement, ...inside] : inside;
}

const labelOf = (fold: HTMLDetailsElement): string => fold.querySelector("summary")?.textContent ?? "";
