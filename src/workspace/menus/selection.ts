import { Chain } from "../../chain";
import type { EventNode } from "../../chain/types";
import type { MenuLook } from "../../editing/types";
import type { Later, Workspace } from "../types";

/** What the editing commands ask before they do anything: which instrument is meant, and whether it may be changed. */
export interface Selection {
  /** The instrument selected in the Chain of Title. */
  selEv(): EventNode | null;
  /** The open chain can be changed by hand, now. */
  canEdit(): boolean;
  /** `canEdit`, and an instrument is selected. */
  hasSel(): boolean;
  /** The instrument that a caller names, by its id or in a record; else the selected one. */
  evId(named?: unknown): string | null;
  /** The chain that the running menu showed as it opened. Null for a key. */
  menuLook(): MenuLook | null;
}

type Needs = Pick<Workspace, "chainView" | "menus">;

export function createSelection({ chainView, menus }: Needs, later: Later<"editors" | "mode">): Selection {
  const selEv = () => chainView.graph?.events.get(chainView.selected ?? "") ?? null;
  const canEdit = () => later().mode.edit && !!later().editors?.chain.can();
  return {
    selEv,
    canEdit,
    hasSel: () => canEdit() && selEv() !== null,
    evId(named) {
      if (typeof named === "string") return named;
      return (named as { event?: string } | undefined)?.event ?? selEv()?.id ?? null;
    },
    menuLook: () => (menus.runLook as MenuLook | undefined) ?? null,
  };
}

const LONGEST = 46;

/** Short enough for a menu's row. */
export const shortText = (text: string): string => (text.length > LONGEST ? `${text.slice(0, LONGEST - 1)}…` : text);

/** The day that a place on the timeline stands for; empty without one. */
export const dateOf = (key?: number): string => (Number.isFinite(key) ? Chain.keyToDate(key!) : "");
