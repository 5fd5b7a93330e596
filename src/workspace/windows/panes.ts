import { $ } from "../page/basics";

/** The page's windows, in the order of the Window menu. */
export const WINDOWS = [
  { id: "map", title: "DeedMap", badge: "Beta" },
  { id: "doc", title: "Document Viewer" },
  { id: "chain", title: "Chain of Title" },
  { id: "flow", title: "Title Flow" },
] as const satisfies readonly { id: string; title: string; badge?: string }[];

export type PaneId = (typeof WINDOWS)[number]["id"];
export type Panes = Record<PaneId, HTMLElement>;

export const findPanes = (): Panes => ({
  map: $("#map-window"),
  doc: $("#doc-window"),
  chain: $("#chain-window"),
  flow: $("#flow-window"),
});
