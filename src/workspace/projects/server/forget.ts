import { desktopBridge, folderOf, recordOf } from "../../../base";
import type { Workspace } from "../../types";
import { forgetKept } from "../kept";
import type { ListedProject } from "../listing";
import type { ForeverAnswer } from "./forever";

type Needs = Pick<Workspace, "edition" | "settings" | "map" | "console"> & {
  list(): Promise<ListedProject[]>;
  /** Lets the copy of the agent's project go; for good, this page writes no other. */
  dropCopy(forGood: boolean): Promise<void>;
};

/** After projects were deleted for good, what this device kept of them goes too. */
export async function forgetProjects(ws: Needs, { maps }: ForeverAnswer): Promise<void> {
  const { edition, settings, map: open, list, dropCopy } = ws;
  const deleted = [...new Set(maps)].filter((map): map is string => typeof map === "string" && map !== "");
  if (!deleted.length) return;
  let living: Set<string>;
  try {
    living = new Set((await list()).map(({ map }) => folderOf(map)));
  } catch {
    return; // a living project may stand where a deleted one stood: without knowing, nothing is forgotten
  }
  const gone = deleted.filter((map) => !living.has(folderOf(map)));
  for (const map of gone) forgetKept(ws, map);
  if (!edition.MERRO_DESK || !gone.length) return;
  const copied = recordOf(settings.get<unknown>("merroCopy", null)).from;
  if (gone.includes(String(copied))) await dropCopy(copied === open.path);
  await desktopBridge()
    ?.forgetProjectDocuments?.(gone)
    .catch(() => {}); // Remove Downloaded Documents in the settings takes them later
}
