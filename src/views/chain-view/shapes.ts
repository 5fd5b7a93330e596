import { svg } from "../../base";

/** Something to draw. Its key says what it stands for; no other shape of its layer has it. */
export interface Shape {
  key: string;
  tag: "circle" | "polyline" | "text";
  /** As `svg` takes them. */
  look: Readonly<Record<string, string | number | undefined>>;
}

/**
 * A part of the drawing that keeps its elements. Zooming moves thousands of shapes at every frame: those that are there
 * already only get what changed of them.
 */
export interface Layer {
  el: SVGGElement;
  show(shapes: readonly Shape[]): void;
  part(key: string): SVGElement | undefined;
}

interface Drawn {
  part: SVGElement;
  look: Shape["look"];
}

export function createLayer(className: string): Layer {
  const el = svg("g", { class: className });
  let drawn = new Map<string, Drawn>();

  return {
    el,
    show(shapes) {
      const before = drawn;
      drawn = new Map();
      for (const { key, tag, look } of shapes) {
        const known = before.get(key);
        before.delete(key);
        if (known) change(known, look);
        drawn.set(key, { part: known?.part ?? svg(tag, look), look });
      }
      for (const { part } of before.values()) part.remove();
      let place = el.firstChild;
      for (const { part } of drawn.values()) {
        if (part === place) place = place.nextSibling;
        else el.insertBefore(part, place);
      }
    },
    part: (key) => drawn.get(key)?.part,
  };
}

function change({ part, look: before }: Drawn, look: Shape["look"]): void {
  for (const name in look) {
    const value = look[name];
    if (value === before[name]) continue;
    if (name === "text") part.textContent = `${value}`;
    else if (value === undefined) part.removeAttribute(name);
    else part.setAttribute(name, `${value}`);
  }
}
