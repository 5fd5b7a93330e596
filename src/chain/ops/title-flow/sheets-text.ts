/** Title Flow's sheets as plain text, each line numbered as the window numbers it. */
import { lotTitle } from "../../model/owners/owners";
import type { ChainGraph, OwnerRow, TitleSheet } from "../../types";
import { deedText, keptText, mismatchText } from "./flow-text";
import { titleSheets } from "./sheets";

type NumberOf = (sheetId: string) => number;

export function sheetsText(graph: ChainGraph, title?: string): string {
  const sheets = titleSheets(graph);
  const numbers = new Map(sheets.map(({ id, n }) => [id, n]));
  const numberOf: NumberOf = (id) => numbers.get(id)!;
  return [
    `Title flow${title ? `: ${title}` : ""}, a sheet each time a lot splits (newest first in each)`,
    ...sheets.flatMap((sheet) => ["", headText(graph, sheet, numberOf), ...rowLines(graph, sheet, numberOf)]),
  ].join("\n");
}

function headText(graph: ChainGraph, sheet: TitleSheet, numberOf: NumberOf): string {
  const { n, label, share, since, until, into, ended, last } = sheet;
  const end = until ?? into?.date ?? (ended ? ended.date || last : null);
  const relations = relationsOf(graph, sheet, numberOf);
  return [
    `Sheet ${n}: ${lotTitle(label, true)}`,
    share ? `, an undivided ${share.fraction} share` : "",
    `, ${yearOf(since)} to ${end === null ? "today" : yearOf(end)}`,
    relations.length > 0 ? ` (${relations.join("; ")})` : "",
  ].join("");
}

const yearOf = (date: string) => date.slice(0, 4);

function relationsOf(graph: ChainGraph, sheet: TitleSheet, numberOf: NumberOf): string[] {
  const { below, above, into, ended } = sheet;
  const relations: string[] = [];
  if (below) relations.push(`joins down into sheet ${numberOf(below)}`);
  if (above.length > 0) relations.push(`sheets ${above.map(numberOf).join(" and ")} above`);
  if (into?.shares) relations.push(`joins sheet ${numberOf(into.sheet)}, a deed of the shares together, ${into.date}`);
  else if (into) relations.push(`merges into lot ${graph.lines.get(into.line)!.name} ${into.date}`);
  if (ended) relations.push(`ended ${ended.date}${ended.reason ? `: ${ended.reason}` : ""}`);
  return relations;
}

function rowLines(graph: ChainGraph, sheet: TitleSheet, numberOf: NumberOf): string[] {
  let count = 0;
  const numbered = (text: string) => `  ${String(++count).padStart(2)}. ${text}`;
  return sheet.rows.flatMap((row) => {
    if (row.type === "owner") {
      const splits = row.node === sheet.top ? splitsText(graph, sheet) : "";
      const kept = row.from ? "" : keptText(graph, row);
      return numbered(`${row.name || "(no name)"}${standingText(row, numberOf)}${kept}${splits}`);
    }
    const deed = deedText(graph, row);
    if (!row.mismatch) return deed;
    // The window draws the grantor as named there on a line of its own.
    const [named, why] = mismatchText(row.mismatch);
    return [deed, numbered(named!.trimStart()), why!];
  });
}

function standingText({ from, sheet, share, joined, origin }: OwnerRow, numberOf: NumberOf): string {
  if (share) return `  (${share} share, from the top of sheet ${numberOf(sheet!)})`;
  if (joined) return "  (the shares' holders, from the tops of the sheets below)";
  if (origin) return "  (origin)";
  return from ? `  (grantor; the top of sheet ${numberOf(sheet!)})` : "";
}

function splitsText(graph: ChainGraph, { splits }: TitleSheet): string {
  const lots = splits.map(({ line, date }) => `lot ${graph.lines.get(line)!.name} split off ${yearOf(date)}`);
  return lots.length > 0 ? `  -> ${lots.join(", ")}` : "";
}
