import { attach } from "./chain-view/pane";
import { attach as attachDocViewer } from "./doc-viewer/pane";
import { pageTexts } from "./doc-viewer/pdf-cache";
import { locateQuotes, textInRect, wordAt } from "./doc-viewer/quotes";
import { create } from "./timeline";
import { drag, keys } from "./timeline-input";
import { format, PRESENT_ON_LEFT, tickStep, ticks } from "./timeline-scale";
import { strip } from "./timeline-strip";

export const Timeline = { create, strip, format, ticks, tickStep, keys, drag, PRESENT_ON_LEFT };
export const ChainView = { attach };
export const DocViewer = { attach: attachDocViewer, pageTexts, textInRect, locateQuotes, wordAt };
export { TitleFlow } from "./title-flow/window";
