import { h } from "../../base";
import type { MerroWorking as Working } from "./types";

/** To come: the pictures and the clock. */
export const MerroWorking: Working = {
  WORDS: {
    search: "Searching",
    read: "Reading",
    draw: "Drawing",
    draft: "Merro's Drafter is drawing the lots",
    record: "Recording the chain of title",
    think: "Thinking",
  },
  WINDOW: { draw: "mapPane", draft: "mapPane", record: "chainPane" },
  kindOf: () => ({ kind: "think", label: "Thinking" }),
  current: () => ({ kind: "think", label: "Thinking" }),
  card: () => h("div", { text: "Thinking" }),
  update: () => {},
  art: () => h("span"),
  since: (ms) => `${Math.floor(ms / 1000)} s`,
  drawing: () => ({ running: false, earths: 0, frames: 0, shown: -1 }),
  betaTag: () => {},
};
