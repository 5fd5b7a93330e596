/** A chain read for Title Flow: its sheets, and the rows each one shows. */
import { Chain } from "../../chain";
import type {
  ChainGraph,
  DeedRow,
  FlowRow,
  GrantorMismatch,
  Holding,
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
export interface NamedRow extends GrantorMismatch {
  type: "owner";
  status: "named";
  event: null;
  node: OwnerNode;
  line: string;
  deed: string;
  deedTitle: string;
  name: string;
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

/** Whether what was left of a lot, after others were split off it, stands on the same sheet: it has had no deed since. */
export function goesOn({ graph, sheetOf }: FlowChain, { above, line, splits, into, ended }: TitleSheet): boolean {
  const isLast = splits.length > 0 && !into && !ended && !above.some((id) => sheetOf.get(id)?.line === line);
  return isLast && !graph.lines.get(line)?.end;
}

/** Who went on holding the land where a row's instrument gave its grantee none: a mortgage, a plan. */
export function keptBy({ graph }: FlowChain, row: ShownRow): Holding | null {
  const event = row.event === null ? undefined : graph.events.get(row.event);
  const holding = event?.holding;
  if (!holding || holding.event === event || row.type !== "owner" || row.node !== `after:${event.id}`) return null;
  // A plan may make a lot out of land that is held in shares.
  return event.opens ? { ...holding, name: event.opens.map(({ holder }) => holder).join(" and ") } : holding;
}

/** The owner that a row stands for: one who never conveyed their share stands there by an older deed. */
export function holderNode(chain: FlowChain, { line, share }: TitleSheet, row: ShownOwner): OwnerNode {
  if (isNamed(row)) return row.node;
  const lane = row.share && chain.graph.lines.get(line)?.lanes.find(({ id }) => id === share?.lane);
  if (lane) return lane.held.node;
  return (!row.name && keptBy(chain, row)?.node) || row.node;
}

/** The owner's copy at the foot of the sheet above. */
export const isFoot = (row: ShownRow): row is OwnerRow => row.type === "owner" && !isNamed(row) && row.from === true;

export function shownRows(sheet: TitleSheet): ShownRow[] {
  return sheet.rows.flatMap((row, at): ShownRow[] => {
    if (row.type !== "deed" || !row.mismatch) return [row];
    return [row, namedRow(row, row.mismatch, sheet.rows[at + 1])];
  });
}

function namedRow(deed: DeedRow, mismatch: GrantorMismatch, next: FlowRow | undefined): NamedRow {
  return {
    ...mismatch,
    type: "owner",
    status: "named",
    event: null,
    node: deed.grantorNode,
    line: deed.line,
    deed: deed.event,
    deedTitle: `${Chain.usDate(deed.date)} ${(deed.instrument || deed.label).toLowerCase()}`,
    name: mismatch.named,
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
