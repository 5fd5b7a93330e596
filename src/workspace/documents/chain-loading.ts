import { folderOf, joinPath, messageOf } from "../../base";
import { Chain, referenceOf, typeOf } from "../../chain";
import type { AnnotationTarget, ChainDoc, EventNode } from "../../chain/types";
import type { Workspace } from "../context";

/** What the store answers of a chain. */
export interface ChainAnswer {
  path: string;
  mtime: unknown;
  writable?: boolean;
  doc: ChainDoc;
  version?: unknown;
}

export type ChainListener = (answer: ChainAnswer, same: boolean) => void;

export interface ChainLoading {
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
  const { chainState, store, edition } = ws;
  const chainLoaded = new Set<ChainListener>();
  let reads = 0; // a later read, or a map without a chain, overtakes this one

  let reading = Promise.resolve();

  function loadChain(path: string): Promise<void> {
    reading = read(path);
    return reading;
  }

  async function read(path: string): Promise<void> {
    const mine = ++reads;
    try {
      const answer = await ws.apiJSON<ChainAnswer>(`chain?path=${encodeURIComponent(path)}`);
      if (mine === reads) show(answer);
    } catch (error) {
      if (mine === reads) failed(path, messageOf(error));
    }
  }

  function show(answer: ChainAnswer): void {
    const { path, mtime, writable, doc, version } = answer;
    ws.projVer.note(path, version);
    const same = chainState.path === path;
    Object.assign(chainState, { path, mtime, writable: !!writable });
    ws.chainView.setChain(doc, path);
    for (const listener of [...chainLoaded]) {
      try {
        listener(answer, same);
      } catch (error) {
        console.error("Corvane: a listener to the chain of title failed", error); // and the others still hear of it
      }
    }
    ws.titleFlow.setChain(doc, path);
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
    if (typeof id === "string" && ws.chainView.graph?.events.has(id)) ws.chainView.select(id, { keepTimeline: true });
    else ws.closeDocuments();
  }

  /** The open chain was changed: the open document goes on, with what the chain says of it now. */
  function followChange(): void {
    const { timeline, chainView } = ws;
    const nodeOf = (id: string | null | undefined) => (id ? (chainView.graph?.events.get(id) ?? null) : null);
    if (timeline.mark) {
      const marked = nodeOf(timeline.mark.event);
      ws.setDocMark(marked?.src.documents?.length ? marked : null);
    }
    ws.refreshDocuments(nodeOf(chainView.selected));
  }

  function failed(path: string, message: string): void {
    if (chainState.path === path && ws.chainView.graph) {
      ws.toast(`Couldn't reload the chain of title just now (${message}). Corvane will try again.`, true);
      return;
    }
    chainState.path = null;
    const words = `Couldn't open the chain of title: ${message}`;
    ws.chainView.empty(words);
    ws.titleFlow.empty(words);
    ws.timeline.clear();
  }

  async function loadChainFor(mapPath: string): Promise<void> {
    const chain = ws.deedmap.doc?.chain;
    if (chain) return loadChain(joinPath(folderOf(mapPath), chain));
    reads++;
    chainState.path = null;
    ws.chainView.empty(edition.MERRO ? `${NO_CHAIN} Merro builds one as it researches the deeds.` : NO_CHAIN);
    ws.titleFlow.empty(NO_CHAIN);
    ws.timeline.clear();
  }

  function describeName({ id, role }: Named): { name: string; detail: string } | null {
    const { graph } = ws.chainView;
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
    const { graph } = ws.chainView;
    return graph && kind === "name" && ids[0] ? Chain.partyNode(graph, ids[0], role ?? "") : null;
  }

  Object.assign(ws, {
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
