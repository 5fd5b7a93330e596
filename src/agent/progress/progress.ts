import { el } from "./element";
import { begin, observe, summary } from "./findings";
import { labelOf, snapshot } from "./snapshot";
import type { MerroProgress as Progress } from "./types";

export const MerroProgress: Progress = { snapshot, begin, observe, summary, el, labelOf };
