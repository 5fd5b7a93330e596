import { attribute, isUnreadCustom, look, roleOf, spoken } from "./elements";

const MOST_ELEMENTS = 50_000;
const MOST_ROOTS = 500;
const MOST_SMALL = 400;
/** The least width and height of a document's picture. */
const DOC = 120;
/** A picture that isn't loaded and says it is smaller is an icon; one named a page counts from here on. */
const ICON = 48;
/** The least width and height of a tile, and the widest gap between two. */
const NEAR = 8;

const PICTURES = new Set(["img", "canvas", "embed", "object", "iframe", "frame", "svg", "video"]);
const PAGED = /\b(?:pages?|deed|document|scan|scanned|image\s+of)\b/i;

/** Whether a page, or a part of one, shows a document's pages. Every doubt says that it does. */
export function docIn(start: Document | ShadowRoot): boolean {
  const roots: (Document | ShadowRoot)[] = [start];
  const small: DOMRect[] = [];
  let count = 0;
  for (let i = 0; i < roots.length; i++) {
    if (i >= MOST_ROOTS) return true;
    for (const element of roots[i]!.querySelectorAll("*")) {
      if (++count > MOST_ELEMENTS) return true;
      if (element.shadowRoot) roots.push(element.shadowRoot);
      const isPicture = PICTURES.has(element.localName) || roleOf(element) === "img";
      const size = isPicture ? pictureShows(element) : null;
      if (size === true || (!isPicture && elementShows(element))) return true;
      if (size && small.push(size) > MOST_SMALL) return true;
    }
  }
  return tiled(small);
}

/** True for a document; the box of one that may be a document's tile; else null. */
function pictureShows(element: Element): true | DOMRect | null {
  const box = element.getBoundingClientRect();
  const given = ["width", "height"].map((name) => sizeOf(attribute(element, name)));
  const [width, height] = [Math.max(box.width, given[0]!), Math.max(box.height, given[1]!)];
  if (element.localName === "img") {
    const { complete, naturalWidth } = element as HTMLImageElement;
    if (!complete || !naturalWidth) return given.every((size) => size > 0 && size < ICON) ? null : true;
  }
  if (width >= DOC && height >= DOC) return true;
  if (width >= ICON && height >= ICON && PAGED.test(spoken(element))) return true;
  return box.width >= NEAR && box.height >= NEAR ? box : null;
}

function sizeOf(text: string): number {
  const size = Number(text.replace(/px\s*$/i, "") || 0);
  return size > 0 && Number.isFinite(size) ? size : 0;
}

function elementShows(element: Element): boolean {
  if (element.hasAttribute("data-corvane-doc")) return true;
  const isCustom = isUnreadCustom(element);
  const { width, height } = element.getBoundingClientRect();
  if (isCustom && (width >= DOC || height >= DOC)) return true;
  if (width < DOC || height < DOC) return false;
  const style = look(element);
  if (!style?.backgroundImage.includes("url(")) return false;
  const isPage = element === element.ownerDocument.body || element === element.ownerDocument.documentElement;
  return !isPage || style.backgroundRepeat.includes("no-repeat");
}

/** Small pictures side by side make up a large one. */
function tiled(pictures: readonly DOMRect[]): boolean {
  const left = new Set(pictures);
  for (const first of left) {
    left.delete(first);
    const group = [first];
    for (const one of group) {
      for (const other of left) {
        if (!touch(one, other)) continue;
        left.delete(other);
        group.push(other);
      }
    }
    const width = Math.max(...group.map(({ right }) => right)) - Math.min(...group.map(({ left }) => left));
    const height = Math.max(...group.map(({ bottom }) => bottom)) - Math.min(...group.map(({ top }) => top));
    if (group.length > 1 && width >= DOC && height >= DOC) return true;
  }
  return false;
}

const touch = (one: DOMRect, other: DOMRect): boolean =>
  one.left <= other.right + NEAR &&
  other.left <= one.right + NEAR &&
  one.top <= other.bottom + NEAR &&
  other.top <= one.bottom + NEAR;
