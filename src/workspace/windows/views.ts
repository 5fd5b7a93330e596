import { UnitsCard } from "../../geometry";
import { ChainView, DocViewer, Timeline, TitleFlow } from "../../views";
import type { Workspace } from "../context";
import { welcomeOf } from "../page/welcome";

/** Everything beside the map that shows the project. No view knows another: each tells the link loop. */
export function install(ws: Workspace): void {
  const { panes, edition, deedmap } = ws;
  const welcome = welcomeOf(ws);
  const { MERRO: merro } = edition;
  const stage = panes.map.querySelector<HTMLElement>(".dm-stage")!;
  ws.unitsCard = UnitsCard?.attach({ deedmap, stage, toast: ws.toast });

  const timeline = Timeline.create();
  ws.timeline = timeline;
  Timeline.strip({ stage, timeline });

  ws.chainView = ChainView.attach({
    el: panes.chain,
    timeline,
    merro,
    onSelect: (event) => void ws.openDocuments(event),
    onHover: (event) => ws.link.chainHover(event),
  });
  ws.titleFlow = TitleFlow.attach({
    el: panes.flow,
    timeline,
    merro,
    store: ws.store,
    onSelect: (id) => ws.chainView.select(id),
    onHover: (item) => ws.link.chainHover(item),
    onOwnerHover: (node) => ws.link.ownerHover(node),
    onOwnerClick: (node) => ws.link.ownerClick(node),
    onSheetPick: (sheet) => ws.link.sheetPick(sheet),
    wordsOf: (id) => ws.deedWords(id),
  });
  ws.docViewer = DocViewer.attach({
    el: panes.doc,
    merro,
    onAnnotationHover: (annotation) => ws.link.annHover(annotation),
    onAnnotationClick: (annotation) => ws.link.annClick(annotation),
    describe: (thing) =>
      thing.kind === "name" ? ws.describeName(thing) : deedmap.describeLot(thing.kind as "line", thing.id),
    nameKey: (target) => ws.ownerOf(target),
    onSnap: timeline.snapToMark,
    onBrowse: () => ws.openDocumentDialog(),
    welcome: welcome && { ...welcome, show: () => !deedmap.path },
  });
  timeline.on((_, source) => {
    if (timeline.mark || source === "mark") showSnap(ws);
  });
}

/** The Document Viewer's button that brings the timeline to the open document's date. */
function showSnap({ timeline, docViewer }: Workspace): void {
  const { mark, atMark } = timeline;
  if (!mark) {
    docViewer.setSnap(null);
    return;
  }
  const [first, ...date] = mark.label.split(" ");
  const kind = first === "Signed" ? "signing" : "recording";
  docViewer.setSnap({ title: `Snap the timeline to this document's ${kind} date, ${date.join(" ")}`, on: atMark });
}
