/**
 * What an element is made with. `class` and `text` are what they say; `html` is markup, for constants alone (an icon);
 * a name that begins with "on" adds that event's listener; anything else becomes an attribute.
 */
export type Attributes = Record<string, unknown>;
export type Child = Node | string | null | undefined | false;

/** A new element. Names and words from files and people go in as `text` or as children, never as `html`. */
export const h = <K extends keyof HTMLElementTagNameMap>(
  tag: K,
  attributes?: Attributes | null,
  ...children: Child[]
) => dressed(document.createElement(tag), attributes, children);

const SVG = "http://www.w3.org/2000/svg";

/** The same for drawings. */
export const svg = <K extends keyof SVGElementTagNameMap>(
  tag: K,
  attributes?: Attributes | null,
  ...children: Child[]
) => dressed(document.createElementNS(SVG, tag) as SVGElementTagNameMap[K], attributes, children);

function dressed<E extends Element>(element: E, attributes: Attributes | null = {}, children: Child[]): E {
  for (const name in attributes) {
    const value = attributes[name];
    if (value === null || value === undefined || value === false) continue;
    if (name === "class") element.setAttribute("class", String(value));
    else if (name === "text") element.textContent = String(value);
    else if (name === "html") element.innerHTML = String(value);
    else if (name.startsWith("on")) element.addEventListener(name.slice(2), value as EventListener);
    else element.setAttribute(name, value === true ? "" : String(value));
  }
  element.append(...children.filter((child) => child !== null && child !== undefined && child !== false));
  return element;
}
