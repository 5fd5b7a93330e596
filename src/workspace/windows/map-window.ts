import { h } from "../../base";
import { DeedMap } from "../../deedmap";
import type { DeedMapDeps } from "../../deedmap/types";
import type { ApiJSON } from "../../store/types";
import type { Workspace } from "../context";
import { welcomeOf } from "../page/welcome";

/** The strip with the timeline lies over the map's top. */
const TIMELINE_PX = 44;

/** The map window. All it needs of the chain, the documents and the timeline comes through these hooks. */
export function install(ws: Workspace): void {
  const root = h("div");
  ws.panes.map.append(root);
  /** Opening a project wakes a sleeping server; watching its file doesn't. */
  const readMap: ApiJSON = async (path, options = {}) => {
    const query = new URLSearchParams(path.startsWith("deedmap?") ? path.slice(8) : "");
    const map = query.get("path");
    if (!map || query.has("meta") || (options.method ?? "GET") !== "GET") return ws.apiJSON(path, options);
    await ws.finishSave(map);
    return ws.apiJSON(path, { wake: true, ...options });
  };

  const deps: DeedMapDeps = {
    api: ws.api as DeedMapDeps["api"],
    apiJSON: readMap as DeedMapDeps["apiJSON"],
    toast: (text, isError) => void ws.toast(text, isError),
    merro: ws.edition.MERRO,
    welcome: welcomeOf(ws) ?? undefined,
    basedOn: ws.projVer.of,
    onVersion: ws.projVer.note,
    onOpen,
    onLayerError: ({ name, id }, message) => void ws.toast(`Couldn't show ${name || id}: ${message}`, true),
    onUnitSettings: () => void ws.commands.run("view.projectUnits"),
    onLotHover: (hit) => ws.link.mapHover(hit),
    onLotClick: (hit) => ws.link.mapClick(hit),
    onLotCard: (hit) => ws.link.card(hit),
    lotEvidence: (hit) => ws.link.evidence(hit),
    onLotOpen: (words) => ws.link.open(words),
    // A map opens before its chain is read, and with the chain the timeline comes.
    viewInsets: () => ({ top: ws.timeline.ready || ws.deedmap.doc?.chain ? TIMELINE_PX : 0, bottom: 0 }),
    chainLots,
    namedIds,
  };

  function onOpen(path: string): void {
    ws.recent.add(path);
    void ws.loadChainFor(path);
    ws.unitsCard?.check();
    void ws.offerUnsavedMap(path);
    if (ws.edition.VIEWER) setTimeout(ws.docViewer.refreshEmpty); // the invitation has been accepted
  }

  function chainLots() {
    const { graph } = ws.chain;
    return [...(graph?.lines.values() ?? [])].map(({ id, name, end }) => ({ id, name, ended: !!end }));
  }

  /** Every id that a deed's marked words name: a new feature may take none of them. */
  function namedIds(): Set<string> {
    const documents = (ws.chain.graph?.doc.events ?? []).flatMap((event) => event.documents ?? []);
    const annotations = documents.flatMap((document) => document.annotations ?? []);
    return new Set(annotations.flatMap(({ target }) => target?.ids ?? []));
  }

  ws.deedmap = DeedMap.create(root, deps);
}
