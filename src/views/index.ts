import { create } from "./timeline";
import { drag, keys } from "./timeline-input";
import { format, PRESENT_ON_LEFT, tickStep, ticks } from "./timeline-scale";
import { strip } from "./timeline-strip";

export const Timeline = { create, strip, format, ticks, tickStep, keys, drag, PRESENT_ON_LEFT };
