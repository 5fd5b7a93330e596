import { isField, isMadeList, typeOf } from "./describe";
import { attribute, buttonValue, rendered, roleOf, spoken } from "./elements";
import { collapsed } from "./press";
import { signsIn } from "./private-words";
import { MAY_SEARCH, SEARCHES } from "./search-words";
import { wordsIn } from "./words-in";

/** One thing on a page, as somebody reads it from above to below. */
export interface Item {
  is: "words" | "heading" | "box" | "tick" | "button" | "picture";
  /** What it says. A box says nothing. */
  words: string;
  at: Element;
}

const SILENT = new Set(["script", "style", "noscript", "template", "head", "iframe", "frame", "svg", "math"]);
const FIELDS = new Set(["input", "textarea", "select"]);
const HEADING = /^(?:h[1-6]|legend|caption)$/;
const MOST = 100_000;
const DEEPEST = 400;
const MOST_BUTTON = 60;

/** A page's words, headings, boxes and buttons in their order, those in its open parts too. */
export function readInOrder(page: Document): Item[] {
  const items: Item[] = [];
  let count = 0;
  // Asking each element of a long list takes longer than all the rest.
  let isEdited = page.designMode === "on" || page.querySelector("[contenteditable]") !== null;

  function add(is: Item["is"], at: Element, words = ""): void {
    items.push({ is, at, words: collapsed(words) });
  }

  function readIn(parent: ParentNode, depth: number): void {
    if (depth > DEEPEST) throw new Error("The page lies too deep to be read.");
    for (let node = (parent as Node).firstChild; node; node = node.nextSibling) {
      if (++count > MOST) return;
      if (node.nodeType === Node.TEXT_NODE) {
        const words = node.nodeValue ?? "";
        if (/[\p{L}\p{N}]/u.test(words)) add("words", node.parentElement ?? (parent as ShadowRoot).host, words);
      } else if (node.nodeType === Node.ELEMENT_NODE) read(node as Element, depth);
    }
  }

  function read(element: Element, depth: number): void {
    const { localName } = element;
    if (SILENT.has(localName)) return;
    const type = typeOf(element);
    if (((isEdited || FIELDS.has(localName)) && isField(element)) || isMadeList(element)) add("box", element);
    else if (type === "checkbox" || type === "radio") add("tick", element);
    else if (localName === "img")
      add("picture", element, `${spoken(element)} ${attribute(element, "src")} ${attribute(element, "id")}`);
    else if (isButton(element)) add("button", element, saidBy(element));
    else {
      if (HEADING.test(localName) || roleOf(element) === "heading") add("heading", element, wordsIn(element));
      if (element.shadowRoot) {
        isEdited ||= element.shadowRoot.querySelector("[contenteditable]") !== null;
        readIn(element.shadowRoot, depth + 1);
      }
      readIn(element, depth + 1);
    }
  }

  if (page.body) readIn(page.body, 0);
  return items;
}

function isButton(element: Element): boolean {
  const { localName } = element;
  if (localName === "button" || /^(?:submit|button|image|reset)$/.test(typeOf(element))) return true;
  const isRole = roleOf(element) === "button";
  if (localName !== "a" && !isRole && !element.hasAttribute("onclick")) return false;
  // "Book" beside a box may be a link to what it means, and "View" in a list one to a record.
  const isLink = /^(?!#|javascript:)./i.test(attribute(element, "href")) && !element.hasAttribute("onclick");
  if (!isRole && !isAction(collapsed(element.textContent ?? "") || (isLink ? "" : saidBy(element)), isLink))
    return false;
  return !element.querySelector("input, select, textarea, button");
}

const isAction = (says: string, isLink: boolean): boolean =>
  says !== "" &&
  says.length <= MOST_BUTTON &&
  (signsIn(says) || (!isLink && (SEARCHES.test(says) || MAY_SEARCH.test(says))));

/** What a button says, by its words or its picture. */
export function saidBy(element: Element): string {
  const picture = element.querySelector("img, [aria-label], [title]");
  const own = [
    rendered(element) || element.textContent,
    buttonValue(element),
    spoken(element),
    picture && spoken(picture),
  ];
  return collapsed(own.find((words) => words?.trim()) ?? "");
}
