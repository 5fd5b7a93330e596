/** Title Flow's rows as plain text. */
import type { ChainGraph, DeedRow, OwnerRow } from "../../types";
import { mismatchText } from "./mismatch";
import { titleFlow } from "./title-flow";

export function flowText(graph: ChainGraph, title?: string): string {
  const { lanes, rows } = titleFlow(graph);
  const nameOf = (line: string) => graph.lines.get(line)!.name;

  const ownerText = ({ name, line, origin }: OwnerRow) =>
    `  ${name || "(no name)"}${lanes.length > 1 ? `  [${nameOf(line)}]` : ""}${origin ? "  (origin)" : ""}`;
  const deedLines = (row: DeedRow) => {
    const splits = row.fork ? [`splits lot ${nameOf(row.line)} from lot ${nameOf(row.fork.line)}`] : [];
    return [deedText(graph, row, splits), ...(row.mismatch ? mismatchText(row.mismatch) : [])];
  };
  return [
    `Title flow${title ? `: ${title}` : ""} (newest first)`,
    ...rows.flatMap((row) => (row.type === "owner" ? ownerText(row) : deedLines(row))),
  ].join("\n");
}

/** A deed in columns. `first` goes before what it merges and its status. */
export function deedText(graph: ChainGraph, row: DeedRow, first: readonly string[] = []): string {
  const extras = [...first, ...row.merges.map(({ line }) => `merges lot ${graph.lines.get(line)!.name} in`)];
  if (row.status !== "unreviewed") extras.push(row.status);
  if (row.asks) extras.push(row.asks);
  const columns = [
    row.date.padEnd(10),
    (row.code || "?").padEnd(5),
    (row.ref || "-").padEnd(14),
    `${row.grantor} -> ${row.grantee}`,
    `(${row.event})`,
  ];
  return `    ${columns.join(" ")}${extras.length > 0 ? `  ${extras.join("; ")}` : ""}`;
}
