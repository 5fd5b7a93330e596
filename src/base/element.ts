/**
 * What an element is made with. `class` and `text` are what they say; `html` is markup, for constants alone (an icon);
 * a name that begins with "on" adds that event's listener; anything else becomes an attribute.
 */
export type Attributes = Record<string, unknown>;
export type Child = Node | string | null | undefined | false;

/** A new element. Names and words from files and people go in as `text` or as children, never as `html`. */
export function h<K extends keyof HTMLElementTagNameMap>(
  tag: K,
  attributes?: Attributes | null,
  ...children: Child[]
): HTMLElementTagNameMap[K] {
  const element = document.createElement(tag);
  dress(element, attributes ?? {});
  element.append(...children.filter(isChild));
  return element;
}

const SVG = "http://www.w3.org/2000/svg";

/** The same for drawings. */
export function svg<K extends keyof SVGElementTagNameMap>(
  tag: K,
  attributes?: Attributes | null,
  ...children: Child[]
): SVGElementTagNameMap[K] {
  const element = document.createElementNS(SVG, tag) as SVGElementTagNameMap[K];
  dress(element, attributes ?? {});
  element.append(...children.filter(isChild));
  return element;
}

const isChild = (child: Child): child is Node | string => child !== null && child !== undefined && child !== false;

function dress(element: Element, attributes: Attributes): void {
  for (const name in attributes) {
    const value = attributes[name];
    if (value === null || value === undefined || value === false) continue;
    if (name === "class") element.setAttribute("class", String(value));
    else if (name === "text") element.textContent = String(value);
    else if (name === "html") element.innerHTML = String(value);
    else if (name.startsWith("on")) element.addEventListener(name.slice(2), value as EventListener);
    else element.setAttribute(name, value === true ? "" : String(value));
  }
}
