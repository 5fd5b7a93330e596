import { TitleFlow } from "../../views";
import type { TitleFlowWindow } from "../../views/types";
import type { WindowRow } from "./row";
import { toldLater } from "./told-later";

export const titleFlow: WindowRow<TitleFlowWindow> = {
  id: "flow",
  title: "Title Flow",
  home: { startClosed: true },
  create({ el, timeline, edition, settings, later }) {
    const flow = TitleFlow.attach({
      el,
      timeline,
      merro: edition.MERRO,
      isAlone: () => later().console?.isAlone === true,
      store: settings,
      onSelect: (id) => later().chainView.select(id),
      onHover: (item) => later().link.chainHover(item),
      onOwnerHover: (node) => later().link.ownerHover(node),
      onOwnerClick: (node) => later().link.ownerClick(node),
      onSheetPick: (sheet) => later().link.sheetPick(sheet),
      onContext: edition.EDITS ? (at) => later().editMenu?.editContext(at) : undefined,
      onVerify: edition.EDITS
        ? (event, status) => {
            const { mode, editors } = later();
            if (mode.edit) editors?.chain.setStatus(event, status);
          }
        : undefined,
      wordsOf: (id) => later().documents.wordsOf(id),
    });
    return toldLater(flow, el);
  },
};
