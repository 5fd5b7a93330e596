import { h } from "../../base";
import { icon } from "../../frame";
import type { IconName } from "../../frame/types";

interface Look {
  name: string;
  title: string;
  picture: IconName;
}

/** A window that watches the agent: fills it with its header, and answers the body that scrolls under it. */
export function layOut(el: HTMLElement, { name, title, picture }: Look, ...inHead: HTMLElement[]): HTMLElement {
  const head = h("div", { class: "pane-head" }, icon(picture), h("h2", { class: "pane-title", text: title }));
  head.append(...inHead);
  const body = h("div", { class: `monitor ${name}`, role: "region", tabindex: 0, "aria-label": title });
  el.replaceChildren(head, body);
  return body;
}

/** A quiet line. */
export const hint = (text: string): HTMLElement => h("p", { class: "hint", text });

/**
 * Makes an element hold these nodes, touching only what differs, so that selected words, a tip under the pointer and
 * moving pictures stay. Only for what has no listeners and no state of its own.
 */
export function settle(parent: Element, nodes: readonly Node[]): void {
  const old = [...parent.childNodes];
  for (const [place, node] of nodes.entries()) {
    const before = old[place];
    if (!before) parent.append(node);
    else if (before.isEqualNode(node)) continue;
    else if (before.nodeType === node.nodeType && before.nodeName === node.nodeName && "attributes" in node) {
      dress(before as Element, node as Element);
      settle(before as Element, [...node.childNodes]);
    } else before.replaceWith(node);
  }
  for (const rest of old.slice(nodes.length)) rest.remove();
}

function dress(element: Element, as: Element): void {
  for (const { name } of [...element.attributes]) if (!as.hasAttribute(name)) element.removeAttribute(name);
  for (const { name, value } of as.attributes)
    if (element.getAttribute(name) !== value) element.setAttribute(name, value);
}
