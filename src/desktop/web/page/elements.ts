// How an element stands in a page. All of this runs inside the pages that the owner visits, so it uses nothing but the
// page's own standard facilities, and reads properties that a page's script can't have replaced for this world.

export const view = (node: Node): Window | null =>
  ((node as Document).defaultView ?? node.ownerDocument?.defaultView ?? null) as Window | null;

export function look(element: Element): CSSStyleDeclaration | null {
  try {
    return view(element)?.getComputedStyle(element) ?? null;
  } catch {
    return null;
  }
}

export function shown(element: Element): boolean {
  const { width, height, right, bottom } = element.getBoundingClientRect();
  if (!(width > 0 && height > 0)) return false;
  const style = look(element);
  if (!style || style.visibility === "hidden" || style.display === "none" || Number(style.opacity) === 0) return false;
  const page = view(element)!;
  return right + page.scrollX > 0 && bottom + page.scrollY > 0;
}

export function tiny(element: Element): boolean {
  const { width, height } = element.getBoundingClientRect();
  return (width <= 16 && height <= 16) || width <= 2 || height <= 2;
}

/** The element around this one, out of its shadow root and its frame too, as far as they can be reached. */
export function up(element: Element): Element | null {
  if (element.parentElement) return element.parentElement;
  const root = element.getRootNode();
  if ((root as ShadowRoot).host) return (root as ShadowRoot).host;
  try {
    return view(element)?.frameElement ?? null;
  } catch {
    return null; // another site's page is around this one
  }
}

/** The page in a frame; null when it is another site's. */
export function pageIn(frame: Element): Document | null {
  try {
    return (frame as HTMLIFrameElement).contentDocument;
  } catch {
    return null;
  }
}

export const isFrame = (element: Element): boolean => element.localName === "iframe" || element.localName === "frame";

const isCustom = (element: Element): boolean => element.localName.includes("-");

/** Its words may sit in a closed shadow root that nobody has read. */
export const sealed = (element: Element): boolean =>
  isCustom(element) && !element.shadowRoot && !element.hasAttribute("data-corvane-closed");

export const isUnreadCustom = (element: Element): boolean =>
  isCustom(element) && !element.shadowRoot && (sealed(element) || element.hasAttribute("data-corvane-unread"));

// biome-ignore lint/performance/useDomNodeTextContent: what counts is what the visitor reads
export const rendered = (element: Element): string => (element as HTMLElement).innerText ?? "";

export const attribute = (element: Element, name: string): string => element.getAttribute(name) ?? "";

export const roleOf = (element: Element): string => attribute(element, "role").toLowerCase();

/** The words that an element says by its attributes. */
export const spoken = (element: Element): string =>
  ["alt", "title", "aria-label"]
    .map((name) => attribute(element, name).trim())
    .filter(Boolean)
    .join(" ");

const WITH_VALUE = /^(?:submit|button|reset|image)$/i;

/** What a button made of an input is labelled. */
export function buttonValue(element: Element): string {
  if (element.localName !== "input" && element.localName !== "button") return "";
  const { type, value } = element as HTMLInputElement;
  return WITH_VALUE.test(type) ? value : "";
}
