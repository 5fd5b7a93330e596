import { vi } from "vitest";
import type { Annotation, ChainDoc, ChainGraph } from "../chain/types";
import { Timeline } from "../views";
import type { Workspace } from "./context";
import { editionOf } from "./page/edition";
import { createProjectVersion } from "./projects/project-version";

/**
 * A workspace without a page: its windows write down what they are told. Notation of a chain: each instrument as
 * "id date", with its documents' marked words as lists of `words(…)`.
 */
export function madeUpWorkspace() {
  const kept = new Map<string, unknown>();
  let selected: string | null = null;
  const ws = {
    edition: editionOf({ build: {}, desktop: false, viaShell: false, agent: false, editing: false }),
    store: {
      get: (key: string, otherwise: unknown) => kept.get(key) ?? otherwise,
      set: (key: string, value: unknown) => !!kept.set(key, value),
      del: (key: string) => kept.delete(key),
    },
    projVer: createProjectVersion(),
    chain: { path: null as string | null, graph: null as ChainGraph | null },
    timeline: Timeline.create(),
    toast: vi.fn(),
    apiJSON: vi.fn(),
    deedmap: { doc: null as { chain?: unknown } | null, setLotHighlight: vi.fn(), focusLot: vi.fn() },
    chainView: {
      get selected() {
        return selected;
      },
      setChain: vi.fn(),
      empty: vi.fn(),
      range: () => ({ min: 1850, max: 2026 }),
      select: vi.fn((id: string) => {
        selected = id;
      }),
      highlightBranch: vi.fn(),
      highlightEvents: vi.fn(),
    },
    titleFlow: {
      model: { rows: [{ type: "owner", event: "d1" }], index: new Map([["after:d1", 0]]) },
      setChain: vi.fn(),
      empty: vi.fn(),
      highlightBranch: vi.fn(),
      highlightNode: vi.fn(),
      select: vi.fn(),
      mentions: vi.fn((): { event: string; document: number; annotation: string }[] => []),
    },
    docViewer: { highlightTarget: vi.fn(), openDocument: vi.fn(async () => true), show: vi.fn(async () => {}) },
    windows: { open: vi.fn() },
    ownerOf: () => "after:d1",
    link: { opened: vi.fn() },
    keepFlowStill: vi.fn(),
    setDocMark: vi.fn(),
    refreshDocuments: vi.fn(),
    closeDocuments: vi.fn(),
  };
  return ws as typeof ws & Workspace;
}

export function chain(instruments: Record<string, Annotation[][]>): ChainDoc {
  const events = Object.entries(instruments).map(([name, documents]) => {
    const [id, date] = name.split(" ") as [string, string];
    const files = documents.map((annotations, at) => ({ path: `${id}-${at}.pdf`, pages: 1, annotations }));
    return { id, line: "L1", date, kind: "deed", grantor: "A", grantee: "B", documents: files };
  });
  return { chain: "0.4", title: "Howe Farm", lines: [{ id: "L1", name: "1" }], events };
}

export const words = (id: string, kind: string, ...ids: string[]): Annotation => ({
  id,
  page: 1,
  quote: "words",
  target: { kind, ids },
});
