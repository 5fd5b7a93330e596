import type { Status } from "../../chain/types";

const SHORTCUTS: Record<Status, string | undefined> = {
  verified: "Mod+Shift+V",
  questioned: undefined,
  unreviewed: undefined,
  missing: undefined,
};

/** An instrument's review statuses in the menus' order: the command "edit.mark." and a status sets it. */
export const STATUS_ITEMS = Object.entries(SHORTCUTS) as [status: Status, shortcut: string | undefined][];
