import type { CalibratePanelDeps } from "../types";
import * as finding from "./finding";
import * as measures from "./measures";
import * as overlay from "./overlay";
import * as panel from "./panel";
import * as picking from "./picking";
import * as placing from "./placing";
import * as saving from "./saving";
import * as showing from "./showing";
import { type CardState, newState } from "./state";

/** The Scale & Orientation card: its state, and the functions that its files give one another. */
export interface Card
  extends finding.Finding,
    measures.Measures,
    overlay.Overlay,
    panel.Panel,
    picking.Picking,
    placing.Placing,
    saving.Saving,
    showing.Showing {
  readonly st: CardState;
  readonly deedmap: CalibratePanelDeps["deedmap"];
  readonly stage: HTMLElement;
  readonly merro: boolean;
  toast(text: string, isError?: boolean): void;
  /** What hands the agent a task, as far as it is there now. */
  askMerro(): CalibratePanelDeps["askMerro"];
}

export function createCard(deps: CalibratePanelDeps): Card {
  const { deedmap, stage, toast, merro } = deps;
  const core = { st: newState(merro), deedmap, stage, toast, merro, askMerro: () => deps.askMerro };
  const card = core as unknown as Card; // the rest comes before anything runs
  const parts = [placing, measures, saving, overlay, panel, picking, finding, showing]; // the tools lie under the card
  for (const { create } of parts) Object.assign(card, create(card));
  return card;
}
