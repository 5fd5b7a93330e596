import { attribute, look, rendered, roleOf, shown, view } from "./elements";

export type BoxKind = "dialog" | "named" | "placed" | "";

const HOLDERS = new Set(["div", "section", "aside", "article", "form", "table", "center"]);
const NAMED = /modal|dialog|popup|pop-up|lightbox|overlay|popover|fancybox|colorbox|radwindow/i;
const TRIGGER = /trigger|toggle|launch|opener|btn|button|link|icon|close|backdrop/i;
const LAYOUT = "main, nav, [role=main i], [role=navigation i]";

/** Whether an element is a dialog, or a box laid over the page like one. */
export function kind(element: Node | null): BoxKind {
  if (element?.nodeType !== 1) return "";
  const box = element as Element;
  const role = roleOf(box);
  if (box.localName === "dialog" || role === "dialog" || role === "alertdialog") return "dialog";
  if (attribute(box, "aria-modal").toLowerCase() === "true") return "dialog";
  const isCustom = box.localName.includes("-");
  if (!isCustom && !HOLDERS.has(box.localName)) return "";
  const found = isNamed(box, isCustom) ? "named" : isPlaced(box) ? "placed" : "";
  return found && !box.querySelector(LAYOUT) ? found : "";
}

function isNamed(box: Element, isCustom: boolean): boolean {
  if (isCustom && NAMED.test(box.localName)) return true;
  const words = `${attribute(box, "class")} ${attribute(box, "id")}`;
  return NAMED.test(words) && words.split(/\s+/).some((word) => NAMED.test(word) && !TRIGGER.test(word));
}

function isPlaced(box: Element): boolean {
  const { width, height, left, top, right, bottom } = box.getBoundingClientRect();
  if (width < 150 || height < 60) return false;
  const style = look(box);
  const isFixed = style?.position === "fixed";
  if (!style || (!isFixed && style.position !== "absolute")) return false;
  const { innerWidth, innerHeight } = view(box)!;
  const page = box.ownerDocument.documentElement;
  const isBig = width >= innerWidth / 2 && height >= innerHeight / 2;
  const isRaised = (Number.parseInt(style.zIndex, 10) || 0) >= 10;
  const isWhole = width >= (page.clientWidth || innerWidth) - 2 && height >= (page.clientHeight || innerHeight) - 2;
  const floats = isFixed && left >= 0 && top >= 0 && right <= innerWidth && bottom <= innerHeight && !isWhole;
  if (!isRaised && !floats && !(isFixed && isBig && over(box))) return false;
  return !(isBig && mapped(box, width * height));
}

const SILENT = new Set(["script", "style", "noscript", "template", "link", "meta"]);

/** Something of the page shows beside the element, so it lies over something. */
function over(element: Element): boolean {
  const { body } = element.ownerDocument;
  for (let at = element; at !== body && at.parentElement; at = at.parentElement) {
    for (let beside = at.parentElement.firstElementChild; beside; beside = beside.nextElementSibling) {
      if (beside === at || SILENT.has(beside.localName)) continue;
      if (rendered(beside).trim() && shown(beside)) return true;
    }
  }
  return false;
}

const MAP =
  /leaflet-container|esri-view|ol-viewport|gm-style|mapboxgl-map|maplibregl-map|(?:^|[\s_-])map(?:$|[\s_-]|view|div|container|panel|canvas)/i;

/** A map's surface fills at least half of the element. */
function mapped(element: Element, area: number): boolean {
  const fills = (inner: Element) => {
    const { width, height } = inner.getBoundingClientRect();
    return width * height >= area / 2 && shown(inner);
  };
  if (first(element.querySelectorAll("canvas"), 50).some(fills)) return true;
  const classed = first(element.querySelectorAll("[class], [id]"), 3000);
  return classed.some((inner) => MAP.test(`${attribute(inner, "class")} ${attribute(inner, "id")}`) && fills(inner));
}

export const first = (list: ArrayLike<Element>, most: number): Element[] =>
  Array.from({ length: Math.min(list.length, most) }, (_, i) => list[i]!);
