import { near, open } from "./around";
import { sealed } from "./elements";
import { press } from "./press";
import { read } from "./reading";
import { docIn } from "./shown-document";

const MOST_WORDS = 20_000;

/**
 * All that is read of a page to tell whether a click may cost money. It is carried into pages whole, and must run there
 * with nothing but itself.
 */
export function feeBoxes(element: Element | Document | ShadowRoot, mode: string): unknown {
  if (mode === "page" || mode === "doc") return open(element, mode === "doc");
  if (mode === "press") return { press: press(element as Element) };
  if (mode === "closed") return closed(element as ShadowRoot);
  if (mode === "mark") return { marked: mark(element as Document) };
  return near(element as Element);
}

/** Writes what a closed part says onto its host, where the page's own script can read it. */
function closed(root: ShadowRoot): { words: string; unread: string } {
  for (const element of root.querySelectorAll("*"))
    if (sealed(element)) element.setAttribute("data-corvane-closed", "");
  const { words, unread } = read(root, false);
  const said = words.replace(/\s+/g, " ").trim().slice(0, MOST_WORDS);
  root.host.setAttribute("data-corvane-closed", said);
  if (unread) root.host.setAttribute("data-corvane-unread", unread);
  else root.host.removeAttribute("data-corvane-unread");
  root.host.toggleAttribute("data-corvane-doc", showsDocument(root));
  return { words, unread };
}

function showsDocument(root: ShadowRoot): boolean {
  try {
    return docIn(root);
  } catch {
    return true; // what can't be told may be one
  }
}

/** Every closed part was read, so a custom element without one hides nothing. */
function mark(root: Document | ShadowRoot): number {
  let marked = 0;
  for (const element of root.querySelectorAll("*")) {
    if (sealed(element)) {
      element.setAttribute("data-corvane-closed", "");
      marked++;
    }
    if (element.shadowRoot) marked += mark(element.shadowRoot);
  }
  return marked;
}
