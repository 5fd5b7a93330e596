export type { ScaleMode, Timeline, TimelineListener, TimelineMark } from "./timeline";
export type { Shown } from "./timeline-input";
export type { TimelineStrip } from "./timeline-strip";
