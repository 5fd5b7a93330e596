import { betaTag, card, update } from "./card";
import { drawing } from "./globe";
import { art } from "./pictures";
import { current, kindOf, since, WORDS } from "./shown-step";
import type { MerroWorking as Working } from "./types";

export const MerroWorking: Working = {
  WORDS,
  WINDOW: { draw: "mapPane", draft: "mapPane", record: "chainPane" },
  kindOf,
  current,
  card,
  update,
  art,
  since,
  drawing,
  betaTag,
};
