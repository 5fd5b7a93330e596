import type { EditorCore } from "../../editing/types";
import type { MapWindow } from "../windows/map";

/** What Undo or Redo would take, and how. */
export interface UndoStep {
  label: string;
  /** When it was made, in milliseconds since 1970. */
  at: number;
  run(): unknown;
}

type ChainSteps = Pick<EditorCore, "undoLabel" | "undoAt" | "undo" | "redoLabel" | "redoAt" | "redo">;
type LotSteps = Pick<NonNullable<MapWindow["lotEditor"]>, "undoInfo" | "undo" | "redoInfo" | "redo">;

/** The chain of title and the lots on the map each have a history: the newer of their steps goes first. */
export function undoStep(which: "undo" | "redo", chain?: ChainSteps | null, lots?: LotSteps | null): UndoStep | null {
  const label = chain?.[`${which}Label`];
  const ofChain = chain && label ? { label, at: chain[`${which}At`], run: chain[which] } : null;
  const info = lots?.[`${which}Info`];
  const ofLots = lots && info ? { ...info, run: lots[which] } : null;
  if (!ofChain || !ofLots) return ofChain ?? ofLots;
  return ofLots.at > ofChain.at ? ofLots : ofChain;
}
