import { folderOf, joinPath } from "../../base";
import { Chain, referenceOf, typeOf } from "../../chain";
import type { AnnotationTarget, ChainGraph, EventNode } from "../../chain/types";
import type { Workspace } from "../context";
import type { ChainAnswer, OpenChain } from "./open-chain";
import * as openChain from "./open-chain";

export type ChainListener = (answer: ChainAnswer, same: boolean) => void;

export interface ChainLoading {
  readonly chain: OpenChain;
  /** Reads a chain and shows it everywhere. Never rejects: a failure is told where the chain would show. */
  loadChain(path: string): Promise<void>;
  /** Ends with the chain that is being read, if one is. */
  chainRead(): Promise<void>;
  /** The chain that the open map names. */
  loadChainFor(mapPath: string): Promise<void>;
  /** Told of each chain read; `same` when it was the one open before. */
  readonly chainLoaded: Set<ChainListener>;
  /** The party that an annotation names, for the Document Viewer. */
  describeName(target: Named): { name: string; detail: string } | null;
  ownerOf(target: AnnotationTarget): string | null;
}

interface Named {
  id: string;
  role?: string;
}

const NO_CHAIN = "This map has no chain of title yet.";

export function install(ws: Workspace): void {
  const { store, edition } = ws;
  const chainLoaded = new Set<ChainListener>();
  let reading = Promise.resolve();

  const chain = openChain.create(
    { apiJSON: (...call) => ws.apiJSON(...call), versions: ws.projVer },
    { shown, failed },
  );

  function loadChain(path: string): Promise<void> {
    reading = chain.read(path);
    return reading;
  }

  function shown(answer: ChainAnswer, same: boolean, graph: ChainGraph): void {
    const { path, doc } = answer;
    ws.chainView.setChain(doc, path, graph);
    for (const listener of [...chainLoaded]) {
      try {
        listener(answer, same);
      } catch (error) {
        console.error("Corvane: a listener to the chain of title failed", error); // and the others still hear of it
      }
    }
    ws.titleFlow.setChain(doc, path, graph);
    const range = ws.chainView.range();
    if (!range) {
      ws.timeline.clear();
      return;
    }
    const kept = same ? ws.timeline.value : store.get<number | null>(`timeline:${path}`, null);
    ws.timeline.setRange(range.min, range.max, Number.isFinite(kept) ? kept : range.max);
    if (same) followChange();
    else reopenSelected(path);
  }

  /** Where the user left this chain. */
  function reopenSelected(path: string): void {
    const id = store.get<unknown>(`selected:${path}`, null);
    if (typeof id === "string" && chain.graph?.events.has(id)) ws.chainView.select(id, { keepTimeline: true });
    else ws.closeDocuments();
  }

  /** The open chain was changed: the open document goes on, with what the chain says of it now. */
  function followChange(): void {
    const { timeline } = ws;
    const nodeOf = (id: string | null | undefined) => (id ? (chain.graph?.events.get(id) ?? null) : null);
    if (timeline.mark) {
      const marked = nodeOf(timeline.mark.event);
      ws.setDocMark(marked?.src.documents?.length ? marked : null);
    }
    ws.refreshDocuments(nodeOf(ws.chainView.selected));
  }

  function failed(message: string, stays: boolean): void {
    if (stays) {
      ws.toast(`Couldn't reload the chain of title just now (${message}). Corvane will try again.`, true);
      return;
    }
    const words = `Couldn't open the chain of title: ${message}`;
    showNone(words, words);
  }

  function showNone(inChain: string, inFlow: string): void {
    ws.chainView.empty(inChain);
    ws.titleFlow.empty(inFlow);
    ws.timeline.clear();
  }

  async function loadChainFor(mapPath: string): Promise<void> {
    const named: unknown = ws.deedmap.doc?.chain; // from a file, so it may be anything
    if (named && typeof named === "string") return loadChain(joinPath(folderOf(mapPath), named));
    chain.close();
    showNone(edition.MERRO ? `${NO_CHAIN} Merro builds one as it researches the deeds.` : NO_CHAIN, NO_CHAIN);
  }

  function describeName({ id, role }: Named): { name: string; detail: string } | null {
    const { graph } = chain;
    const event = graph?.events.get(id);
    if (!graph || !event) return null;
    const isGrantee = role === "grantee";
    const node = Chain.partyNode(graph, id, role ?? "");
    const model = ws.titleFlow.model;
    const row = node === null ? undefined : model?.rows[model.index.get(node) ?? -1];
    const name = row?.type === "owner" ? row.name : ((isGrantee ? event.src.grantee : event.src.grantor) ?? "");
    return { name, detail: `${isGrantee ? "Grantee" : "Grantor"} of the ${deedWords(event)}` };
  }

  function ownerOf({ kind, ids, role }: AnnotationTarget): string | null {
    const { graph } = chain;
    return graph && kind === "name" && ids[0] ? Chain.partyNode(graph, ids[0], role ?? "") : null;
  }

  Object.assign(ws, {
    chain,
    loadChain,
    chainRead: () => reading,
    loadChainFor,
    chainLoaded,
    describeName,
    ownerOf,
  } satisfies ChainLoading);
}

/** "1952 warranty deed (Book 100, page 10)" */
function deedWords(event: EventNode): string {
  const reference = referenceOf(event.src);
  return `${event.date.slice(0, 4)} ${typeOf(event.src).toLowerCase()}${reference && ` (${reference})`}`;
}
