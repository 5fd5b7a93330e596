import { kind } from "./box-kind";
import { isFrame, pageIn, rendered, shown, up, view } from "./elements";
import { read } from "./reading";

const FORM_WORDS = 2000;
const PART_WORDS = 1000;
const NEAR_WORDS = 4000;
const PAGE_WORDS = 1_000_000;
const MOST_ELEMENTS = 30_000;
const FRAMES_DEEP = 4;

/** The words of the box that an element sits in: a dialog, else its form or its container. */
export function near(element: Element): { near: string; box: boolean; unread: string } {
  let box: Element | null = null;
  for (let at: Element | null = element; at; at = up(at)) if (kind(at)) box = at;
  if (box) {
    const { words, unread } = read(box, false);
    return { near: words, box: true, unread };
  }
  return { near: read(containerOf(element), false).words.slice(0, NEAR_WORDS), box: false, unread: "" };
}

function containerOf(element: Element): Element {
  let form: Element | null = element.closest(CONTAINER);
  for (let root = element.getRootNode(); !form && "host" in root; root = (root as ShadowRoot).host.getRootNode())
    form = (root as ShadowRoot).host.closest(CONTAINER);
  if (form && rendered(form).length <= FORM_WORDS) return form;
  let around = element;
  for (let i = 0; i < 2; i++) {
    const parent = around.parentElement;
    if (!parent || rendered(parent).length > PART_WORDS) break;
    around = parent;
  }
  return around;
}

const CONTAINER = "form, fieldset, section, article, aside";

/** The words of each box open on the page, and the page's own. `within`: this page alone, without those around and in it. */
export function open(node: Node, within: boolean): { open: string[]; words: string } {
  let page = (node.nodeType === 9 ? node : node.ownerDocument) as Document;
  while (!within) {
    const holder = holderOf(page);
    if (!holder) break;
    page = holder;
  }
  const boxes: string[] = [];
  if (page.body) scan(page.body, 0, within, boxes);
  return { open: boxes, words: page.body ? read(page.body, true).words.slice(0, PAGE_WORDS) : "" };
}

function holderOf(page: Document): Document | null {
  try {
    return view(page)?.frameElement?.ownerDocument ?? null;
  } catch {
    return null; // another site's
  }
}

function scan(root: Element | ShadowRoot, depth: number, within: boolean, words: string[]): void {
  const boxes: Element[] = [];
  let count = 0;
  for (const element of root.querySelectorAll("*")) {
    if (++count > MOST_ELEMENTS) break;
    if (boxes.at(-1)?.contains(element)) continue; // in document order, so no earlier box can hold it
    if (kind(element) && shown(element)) boxes.push(element);
    if (element.shadowRoot) scan(element.shadowRoot, depth, within, words);
    const inner = !within && depth < FRAMES_DEEP && isFrame(element) ? pageIn(element)?.body : null;
    if (inner) scan(inner, depth + 1, within, words);
  }
  words.push(...boxes.map((box) => read(box, false).words));
}
