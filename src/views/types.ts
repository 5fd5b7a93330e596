export type { Note } from "./chain-view/notes";
export type { ChainPane, ChainViewOptions, ContextInfo, ZoomState } from "./chain-view/types";
export type * from "./doc-viewer/types";
export type { ScaleMode, Timeline, TimelineListener, TimelineMark } from "./timeline";
export type { Shown } from "./timeline-input";
export type { TimelineStrip } from "./timeline-strip";
export type * from "./title-flow/types";
