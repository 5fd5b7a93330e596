import { first } from "./box-kind";
import { attribute, buttonValue, isFrame, pageIn, rendered, roleOf, view } from "./elements";
import { BACK, GO, NUMBER, ORDER, SEARCH, TURNS, tokens } from "./press-words";
import { docIn } from "./shown-document";

/** What pressing an element does on a search site; "turn" turns a page in a document's viewer. */
export type Press = "search" | "paging" | "turn" | "back" | "";

const PRESSED =
  "a[href], button, input, summary, select, [role=button i], [role=link i], [role=menuitem i], [role=tab i], [onclick]";
const MOST_TEXT = 300;

export function press(element: Element): Press {
  const pressed = element.closest(PRESSED) ?? element;
  const text = collapsed(rendered(pressed));
  if (text.length > MOST_TEXT) return "";
  const pictures = first(pressed.querySelectorAll("img, [role=img i]"), 3);
  const parts = [
    text,
    buttonValue(pressed).trim(),
    ...["aria-label", "title", "alt"].map((name) => collapsed(attribute(pressed, name))),
    ...pictures.map((picture) => attribute(picture, "alt").trim()),
  ].filter(Boolean);
  const says = (rule: RegExp) => parts.length > 0 && parts.every((part) => rule.test(part));

  if (says(SEARCH) || (says(GO) && inSearchForm(pressed))) return "search";
  if (says(ORDER) || inColumnHeader(pressed)) return "paging";
  if (says(TURNS) || (says(NUMBER) && inPager(pressed))) return inViewer(pressed) ? "turn" : "paging";
  return says(BACK) ? "back" : "";
}

export const collapsed = (text: string): string => text.replace(/\s+/g, " ").trim();

function inSearchForm(pressed: Element): boolean {
  const form = pressed.closest("[role=search i]") ?? (pressed as HTMLInputElement).form ?? pressed.closest("form");
  if (!form) return false;
  if (roleOf(form) === "search") return true;
  const hasText = form.querySelector("input[type=search i], input[type=text i], input:not([type])");
  return !!hasText && !form.querySelector("input[type=password i]");
}

function inColumnHeader(pressed: Element): boolean {
  const cell = pressed.closest("th, [role=columnheader i], [role=rowheader i]");
  if (!cell) return false;
  const role = roleOf(cell);
  if (role === "columnheader" || role === "rowheader") return role === "columnheader";
  const scope = attribute(cell, "scope").toLowerCase();
  if (scope === "row" || scope === "rowgroup") return false;
  if (scope === "col" || scope === "colgroup" || cell.closest("thead")) return true;
  // A heading beside plain cells heads its row, where a document's link may stand.
  const row = cell.parentElement;
  if (row?.localName !== "tr" || [...row.children].some(({ localName }) => localName === "td")) return false;
  return row.closest("table")?.querySelector("tr") === row;
}

function inPager(pressed: Element): boolean {
  let around = pressed.parentElement;
  for (let i = 0; i < 4 && around; i++, around = around.parentElement) {
    const text = rendered(around);
    if (text.length > 400) return false;
    if (tokens(text, 2)) return true;
  }
  return false;
}

/** Turning a page there may cost money; turning one of a list of results doesn't. */
function inViewer(pressed: Element): boolean {
  if (pressed.closest("[role=toolbar i]") || docShown(pressed)) return true;
  for (let around = pressed.parentElement; around; around = around.parentElement) {
    const list = listed(around);
    if (!list) continue;
    const boxes = list.map((item) => item.getBoundingClientRect()).filter(({ width }) => width > 0);
    const { left, right, width } = pressed.getBoundingClientRect();
    const overlaps =
      right > Math.min(...boxes.map((box) => box.left)) && left < Math.max(...boxes.map((box) => box.right));
    return !(width > 0 && overlaps);
  }
  return true;
}

const PRESSABLE =
  "a[href], button, input[type=button i], input[type=submit i], input[type=image i], [role=button i], [role=link i], [onclick]";
const CELLS = "td, th, [role=cell i], [role=gridcell i], [role=rowheader i]";

/** The rows or items of a list of results inside an element. */
function listed(inside: Element): Element[] | null {
  const isPressed = (item: Element) => item.hasAttribute("onclick") || !!item.querySelector(PRESSABLE);
  const rows = first(inside.querySelectorAll("tr, [role=row i]"), 400).filter(
    (row) => row.querySelectorAll(CELLS).length >= 2 && isPressed(row) && !tokens(rendered(row)),
  );
  if (rows.length >= 2) return rows;
  const items = first(inside.querySelectorAll("li, [role=listitem i], [role=article i], article"), 400).filter(
    (item) => {
      const text = rendered(item).trim();
      return text.length >= 20 && !!item.querySelector(PRESSABLE) && !tokens(text);
    },
  );
  return items.length >= 2 ? items : null;
}

const MOST_PAGES = 20;

/** A document's page shows anywhere: in the element's own page, or in any frame of the whole. */
function docShown(element: Element): boolean {
  const pages = new Set([element.ownerDocument]);
  function gather(page: Document | null): void {
    if (!page || pages.size >= MOST_PAGES) return;
    if (pages.has(page) && page !== element.ownerDocument) return;
    pages.add(page);
    for (const frame of page.querySelectorAll("iframe, frame")) {
      const inner = isFrame(frame) ? pageIn(frame) : null;
      if (inner && !pages.has(inner)) gather(inner);
    }
  }
  try {
    gather(view(element)?.top?.document ?? null);
  } catch {
    gather(element.ownerDocument); // the whole is another site's
  }
  return [...pages].some((page) => {
    try {
      return docIn(page);
    } catch {
      return true; // what can't be told may be one
    }
  });
}
