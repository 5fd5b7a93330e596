import { isMadeList, labelOf } from "./describe";
import { attribute } from "./elements";
import type { Item } from "./reading-order";
import { MOST, wordsIn } from "./words-in";

/** What a page says of a box: by its own label, else by the words that stand before it, above it or behind it. */
export function labelAt(items: readonly Item[], at: number): string {
  const box = items[at]!.at;
  const own = [attribute(box, "aria-label"), labelOf(box)].find((words) => words.trim());
  const hint = [attribute(box, "placeholder"), attribute(box, "title")].find((words) => words.trim()) ?? "";
  if (own) return own;
  const before = columnOf(box) || beside(items, at, -1);
  // A page's heading may stand right above its only box, but it is no label of the first of several.
  const isTitled = isHeading(items, at - 1) && !columnOf(box);
  if (isTitled && (hint || items[at + 1]?.is === "box")) return hint;
  return before || hint || (isMadeList(box) ? placeholderOf(box) : beside(items, at, 1));
}

/** What a list says before anything is chosen of it. */
const placeholders = new WeakMap<Element, string>();

function placeholderOf(list: Element): string {
  if (!placeholders.has(list)) placeholders.set(list, list.textContent ?? "");
  return placeholders.get(list)!;
}

/** What is said of the boxes for a date together: "Year" alone doesn't tell whose. */
export function groupAt(items: readonly Item[], at: number, label: string): string {
  if (!/^\W*(?:month|day|year|mm|dd|yyyy)\W*$/i.test(label)) return "";
  const group = items[at]!.at.closest("fieldset, [role=group i]");
  const own = group && (attribute(group, "aria-label") || wordsIn(group.querySelector("legend")));
  return own || beside(items, at, -1);
}

const isHeading = (items: readonly Item[], at: number): boolean =>
  !!items[at]?.at.closest("h1, h2, h3, h4, h5, h6, legend, [role=heading]");

/** The words of the cell above, where a table's row holds boxes alone. */
function columnOf(box: Element): string {
  const cell = box.closest("td, th");
  const row = cell?.parentElement;
  if (!cell || !row || wordsIn(row)) return "";
  const column = [...row.children].indexOf(cell);
  const table = row.closest("table");
  const rows = [...(table?.querySelectorAll("tr") ?? [])].filter((one) => one.closest("table") === table);
  const above = rows
    .slice(0, rows.indexOf(row as HTMLTableRowElement))
    .reverse()
    .find(wordsIn);
  return above ? wordsIn(above.children[column] ?? null) : "";
}

const BLOCK = "td, th, div, p, li, dt, dd, tr, h1, h2, h3, h4, h5, h6, legend, label";

function beside(items: readonly Item[], at: number, way: 1 | -1): string {
  const words: string[] = [];
  let block: Element | null = null;
  for (let i = at + way; items[i]; i += way) {
    const { is, at: where, words: said } = items[i]!;
    if (is === "picture") continue;
    if (is !== "words" || (where.closest("label") as HTMLLabelElement | null)?.control) break;
    const within = where.closest(BLOCK) ?? where.ownerDocument.body;
    block ??= within;
    if (within !== block) break;
    words.push(said);
  }
  // What stands between two boxes is the second one's.
  if (way > 0 && items[at + words.length + 1]?.is === "box") return "";
  return (way < 0 ? words.reverse() : words).join(" ").slice(-MOST);
}
