/** Title Flow's rows as plain text. */
import { addTo } from "../../model/groups";
import { vestedOwners } from "../../model/owners/owners";
import { isOwners } from "../../model/parties/signing";
import type { ChainGraph, DeedRow, GrantorMismatch, LineNode, OwnerRow } from "../../types";
import { titleFlow } from "./title-flow";

export function flowText(graph: ChainGraph, title?: string): string {
  const { lanes, rows } = titleFlow(graph);
  const nameOf = (line: string) => graph.lines.get(line)!.name;

  const ownerText = (row: OwnerRow) => {
    const { name, line, origin } = row;
    return `  ${name || "(no name)"}${lanes.length > 1 ? `  [${nameOf(line)}]` : ""}${origin ? "  (origin)" : ""}${keptText(graph, row)}`;
  };
  const lotsBy = new Map<string, LineNode[]>();
  for (const lot of graph.lines.values()) if (lot.start && lot.fork) addTo(lotsBy, lot.start.event, lot);
  const deedLines = (row: DeedRow) => {
    const lots = lotsBy.get(row.event) ?? [];
    const splits = lots.map(({ name, from }) => `splits lot ${name} from lot ${nameOf(from!)}`);
    return [deedText(graph, row, splits), ...(row.mismatch ? mismatchText(row.mismatch) : [])];
  };
  return [
    `Title flow${title ? `: ${title}` : ""} (newest first)`,
    ...rows.flatMap((row) => (row.type === "owner" ? ownerText(row) : deedLines(row))),
  ].join("\n");
}

/** Says of a bank, a lessee or a surveyor that the deed below gave them no land. */
export function keptText(graph: ChainGraph, { name, node, event }: OwnerRow): string {
  const paper = event === null ? undefined : graph.events.get(event);
  const holding = paper?.holding;
  if (!holding || !name || holding.node === node || isOwners(name, holding.name)) return "";
  if (paper.unclear) return `  (the owner, if ${paper.unclear === "redeemed" ? "nobody redeemed it" : "it is a deed"})`;
  return `  (not the owner: the land stayed ${paper.of ? vestedOwners(graph, paper)[0]!.name : holding.name}'s)`;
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

/** Two lines of text, as they stand under the deed. */
export function mismatchText({ named, vested, note, likely, swapped }: GrantorMismatch): string[] {
  if (swapped) {
    return [
      `      ! parties swapped: grantor named as "${named}", grantee is the owner "${vested}"`,
      `        ${likely}`,
    ];
  }
  const why = note
    ? `why (a note, not the deed's words): ${note}`
    : `why: not recorded (likely: ${likely}) Record it: amend --event <id> --grantor-note "..."`;
  return [`      ! grantor named as "${named}"; vested as "${vested}"`, `        ${why}`];
}
