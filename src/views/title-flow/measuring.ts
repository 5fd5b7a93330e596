/** How high the sheets are. Their words are measured before the sheets are drawn, all at once. */
import { h } from "../../base";
import type { DrawnSheet, Flow } from "./context";
import { besideCell, columnHeads, nameCell } from "./sheet";
import type { OwnerWords } from "./words";

/** Asks for no size yet: the first question lays the page out. */
export function prepareMeasuring({ parts: { ruler }, heights }: Flow, sheets: readonly DrawnSheet[]): () => void {
  const cells = new Map<string, HTMLElement>();
  for (const { words } of sheets.flatMap(({ rows }) => rows)) {
    if (words.type !== "owner") continue;
    const [name, beside] = keysOf(words);
    if (!heights.has(name) && !cells.has(name)) cells.set(name, nameCell(words));
    if (heights.has(beside) || cells.has(beside)) continue;
    const cell = besideCell(words);
    if (cell) cells.set(beside, cell);
  }
  const heads = columnHeads();
  const owner = h("div", { class: "tf-owner" });
  const deed = h("div", { class: "tf-deed" });
  ruler.replaceChildren(heads, owner, deed, ...cells.values());

  return () => {
    const spine = heads.children[2] as HTMLElement;
    const [graphLeft, graphW] = [spine.offsetLeft, spine.offsetWidth];
    const plain = { heads: heads.offsetHeight, owner: owner.offsetHeight, deed: deed.offsetHeight };
    for (const [key, cell] of cells) heights.set(key, cell.offsetHeight);
    const frames = sheets.map(({ el, heading }) => [el.offsetWidth, el.clientLeft, heading.offsetHeight] as const);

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
