/** A chain read for Title Flow: its sheets, and the rows each one shows. */
import { Chain } from "../../chain";
import type {
  ChainGraph,
  DeedRow,
  FlowRow,
  GrantorMismatch,
  NameMention,
  OwnerNode,
  OwnerRow,
  TitleFlow,
  TitleSheet,
} from "../../chain/types";

export interface FlowChain {
  graph: ChainGraph;
  model: TitleFlow;
  /** In tree order. */
  sheets: readonly TitleSheet[];
  sheetOf: ReadonlyMap<string, TitleSheet>;
  labels: ReadonlyMap<string, string>;
  /** Where the deeds name each owner, newest first. */
  mentions: ReadonlyMap<OwnerNode, NameMention[]>;
}

/** The grantor as a deed names them, where the owner before it was vested by another name. */
export interface NamedRow {
  type: "owner";
  named: true;
  status: "named";
  event: null;
  node: OwnerNode;
  line: string;
  deed: string;
  deedTitle: string;
  name: string;
  vested: string;
  note: string;
  likely: string;
  mild: boolean;
  key: number;
}

export type ShownOwner = OwnerRow | NamedRow;
export type ShownRow = FlowRow | NamedRow;

/** Yields between parts, as a large chain takes a while. */
export function* readFlow(graph: ChainGraph): Generator<undefined, FlowChain> {
  const model = Chain.titleFlow(graph);
  yield;
  const sheets = Chain.titleSheets(graph, model);
  yield;
  const mentions = new Map<OwnerNode, NameMention[]>();
  for (const mention of Chain.nameMentions(graph)) {
    const known = mentions.get(mention.node);
    if (known) known.push(mention);
    else mentions.set(mention.node, [mention]);
  }
  yield;
  return {
    graph,
    model,
    sheets,
    sheetOf: new Map(sheets.map((sheet) => [sheet.id, sheet])),
    labels: Chain.lineLabels(graph),
    mentions,
  };
}

export const isNamed = (row: ShownRow): row is NamedRow => "named" in row;

/** The owner's copy at the foot of the sheet above. */
export const isFoot = (row: ShownRow): row is OwnerRow => row.type === "owner" && !isNamed(row) && row.from === true;

export function shownRows(sheet: TitleSheet): ShownRow[] {
  return sheet.rows.flatMap((row, at): ShownRow[] => {
    if (row.type !== "deed" || !row.mismatch) return [row];
    return [row, namedRow(row, row.mismatch, sheet.rows[at + 1])];
  });
}

function namedRow(deed: DeedRow, mismatch: GrantorMismatch, next: FlowRow | undefined): NamedRow {
  const { named: name, vested, note, likely, level } = mismatch;
  return {
    type: "owner",
    named: true,
    status: "named",
    event: null,
    node: deed.grantorNode,
    line: deed.line,
    deed: deed.event,
    deedTitle: `${Chain.usDate(deed.date)} ${(deed.instrument || deed.label).toLowerCase()}`,
    name,
    vested,
    note,
    likely,
    mild: level === "mild",
    key: (next ?? deed).key,
  };
}

/** From when on a row counts. A foot row's owner may be far older than the sheet it stands on. */
export function rowKey(sheet: TitleSheet, row: ShownRow): number {
  return isFoot(row) ? Math.max(row.key, Chain.dateKey(sheet.since)) : row.key;
}

/** The codes in use, in the order of the instrument codes' table. */
export function usedCodes({ rows }: TitleFlow): { code: string; label: string }[] {
  const used = new Map<string, string>();
  for (const row of rows) if (row.type === "deed" && row.code && !used.has(row.code)) used.set(row.code, row.label);
  return Chain.INSTRUMENT_CODES.flatMap(({ code }) => (used.has(code) ? { code, label: used.get(code)! } : []));
}
