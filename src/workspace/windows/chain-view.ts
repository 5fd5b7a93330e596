import { Chain } from "../../chain";
import { ChainView } from "../../views";
import type { ChainPane } from "../../views/types";
import type { WindowRow } from "./row";

export const chainView: WindowRow<ChainPane> = {
  id: "chain",
  title: "Chain of Title",
  create: ({ el, timeline, edition, later }) =>
    ChainView.attach({
      el,
      timeline,
      merro: edition.MERRO,
      onSelect: (event) => void later().documents.open(event),
      onHover: (event) => later().link.chainHover(event),
      onContext: edition.EDITS ? (at) => later().editMenu?.editContext(at) : undefined,
      onLineDblClick: edition.EDITS
        ? ({ line, key }) => {
            const { mode, editors } = later();
            if (mode.edit) editors?.chain.addInstrument({ line, date: Chain.keyToDate(key, "day") });
          }
        : undefined,
    }),
};
