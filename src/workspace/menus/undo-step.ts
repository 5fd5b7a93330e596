import type { EditorCore } from "../../editing/types";
import type { MapWindow } from "../windows/map";

/** What Undo or Redo would take, and how. */
export interface UndoStep {
  label: string;
  /** When it was made, in milliseconds since 1970. */
  at: number;
  run(): unknown;
}

type ChainSteps = Pick<EditorCore, "changingSince" | "undoLabel" | "undoAt" | "undo" | "redoLabel" | "redoAt" | "redo">;
type LotSteps = Pick<NonNullable<MapWindow["lotEditor"]>, "undoInfo" | "undo" | "redoInfo" | "redo">;

/** The chain of title and the lots on the map each have a history: the newer of their steps goes first. */
export function undoStep(which: "undo" | "redo", chain?: ChainSteps | null, lots?: LotSteps | null): UndoStep | null {
  const ofChain = chain ? chainStep(which, chain) : null;
  const info = lots?.[`${which}Info`];
  const ofLots = lots && info ? { ...info, run: lots[which] } : null;
  if (!ofChain || !ofLots) return ofChain ?? ofLots;
  return ofLots.at > ofChain.at ? ofLots : ofChain;
}

/** A change that is still being saved is the newest: the editor says that it can't be taken back yet. */
function chainStep(which: "undo" | "redo", chain: ChainSteps): UndoStep | null {
  const { changingSince: at, [`${which}Label` as const]: label } = chain;
  if (which === "undo" && at) return { label: "the last change", at, run: chain.undo };
  return label ? { label, at: chain[`${which}At`], run: chain[which] } : null;
}
