import { attach } from "./chain-view/pane";
import { attach as attachDocViewer } from "./doc-viewer/pane";
import { pageTexts } from "./doc-viewer/pdf-cache";
import { create } from "./timeline";
import { drag, keys } from "./timeline-input";
import { format, PRESENT_ON_LEFT, tickStep, ticks } from "./timeline-scale";
import { strip } from "./timeline-strip";

type Quotes = typeof import("./doc-viewer/quotes");

export const Timeline = { create, strip, format, ticks, tickStep, keys, drag, PRESENT_ON_LEFT };
export const ChainView = { attach };
export const DocViewer = {
  attach: attachDocViewer,
  pageTexts,
  // A page's words are read once a deed is open, so the code for it comes then.
  textInRect: async (...of: Parameters<Quotes["textInRect"]>) =>
    (await import("./doc-viewer/quotes")).textInRect(...of),
  locateQuotes: async (...of: Parameters<Quotes["locateQuotes"]>) =>
    (await import("./doc-viewer/quotes")).locateQuotes(...of),
  wordAt: async (...of: Parameters<Quotes["wordAt"]>) => (await import("./doc-viewer/quotes")).wordAt(...of),
};
export { toldApart } from "./doc-viewer/words";
export { TitleFlow } from "./title-flow/window";
