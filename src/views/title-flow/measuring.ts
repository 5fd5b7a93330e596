/** How high the sheets are. Their words are measured before the sheets are drawn, all at once. */
import { h, inTurns } from "../../base";
import { type DrawnSheet, type Flow, isClosed } from "./context";
import { besideCell, columnHeads, hasBeside, nameCell } from "./sheet";
import type { OwnerWords } from "./words";

export const gaugeSize = ({ parts: { gauge } }: Flow): string => `${gauge.offsetWidth} ${gauge.offsetHeight}`;

/** So many names and remarks are measured at once; with more of them, a page in use would stand still. */
const AT_ONCE = 400;
const IN_A_STEP = 40;

/**
 * Measures a new chain's words in short turns first, where they are many, and then calls `goOn`. Answers whether it does.
 */
export function measureFirst(flow: Flow, sheets: readonly DrawnSheet[], goOn: () => void): boolean {
  const cells = [...cellsOf(flow, sheets)];
  if (cells.length <= AT_ONCE) return false;
  const { ruler, world } = flow.parts;
  world.hidden = true; // else the first cell's size would lay out every sheet with it, for seconds in a town's chain
  const mine = {};
  flow.measuring = mine;
  flow.measured ||= gaugeSize(flow);
  const step = () => {
    if (flow.measuring !== mine || isClosed(flow)) return true;
    const some = cells.splice(0, IN_A_STEP).map(([key, make]) => [key, make()] as const);
    ruler.replaceChildren(...some.map(([, cell]) => cell));
    for (const [key, cell] of some) flow.heights.set(key, cell.offsetHeight);
    ruler.replaceChildren();
    return cells.length === 0;
  };
  void inTurns(step).then(() => {
    if (flow.measuring === mine) goOn();
  });
  return true;
}

/** What is yet to be measured, each text once. */
function cellsOf({ heights }: Flow, sheets: readonly DrawnSheet[]): Map<string, () => HTMLElement> {
  const cells = new Map<string, () => HTMLElement>();
  for (const { words } of sheets.flatMap(({ rows }) => rows)) {
    if (words.type !== "owner") continue;
    const [name, beside] = keysOf(words);
    if (!heights.has(name)) cells.set(name, () => nameCell(words));
    if (!heights.has(beside) && hasBeside(words)) cells.set(beside, () => besideCell(words)!);
  }
  return cells;
}

/** Asks for no size yet: the first question lays the page out. */
export function prepareMeasuring(flow: Flow, sheets: readonly DrawnSheet[]): () => void {
  const { ruler } = flow.parts;
  const { heights } = flow;
  const cells = [...cellsOf(flow, sheets)].map(([key, make]) => [key, make()] as const);
  const heads = columnHeads();
  const owner = h("div", { class: "tf-owner" });
  const deed = h("div", { class: "tf-deed" });
  const headings = sheets.map(({ heading }) => heading.cloneNode(true) as HTMLElement);
  ruler.replaceChildren(heads, owner, deed, ...headings, ...cells.map(([, cell]) => cell));

  return () => {
    const spine = heads.children[2] as HTMLElement;
    const [graphLeft, graphW] = [spine.offsetLeft, spine.offsetWidth];
    const plain = { heads: heads.offsetHeight, owner: owner.offsetHeight, deed: deed.offsetHeight };
    for (const [key, cell] of cells) heights.set(key, cell.offsetHeight);
    const frames = sheets.map(({ el }, at) => [el.offsetWidth, el.clientLeft, headings[at]!.offsetHeight] as const);

    sheets.forEach((sheet, at) => {
      const [w, inset, heading] = frames[at]!;
      const headH = heading + plain.heads;
      let top = headH;
      for (const row of sheet.rows) {
        const grown = row.words.type === "owner" ? keysOf(row.words).map((key) => heights.get(key) ?? 0) : [];
        row.top = top;
        row.height = row.words.type === "owner" ? Math.max(plain.owner, ...grown) : plain.deed;
        top += row.height;
      }
      Object.assign(sheet, { w, h: top + 2 * inset, inset, headH, graphLeft, graphW });
      sheet.el.style.height = `${sheet.h}px`;
      sheet.el.style.setProperty("--head-end", `${headH}px`);
    });
    ruler.replaceChildren();
  };
}

function keysOf({ name, mentions, splits, remark }: OwnerWords): [name: string, beside: string] {
  return [`name ${name}`, ["beside", mentions?.text, ...splits.map(({ text }) => text), remark?.text].join("|")];
}
