import { extensionOf, folderOf, keepText, keptKeys } from "../../base";
import { isProjectFolder } from "../../store";
import { CLOSING_MAP } from "../page/place";
import type { Workspace } from "../types";
import { placeOf } from "./open-project";

/**
 * Forgets what this device keeps of a project: its chat, its timeline's date, its views. A new project may lie where a
 * deleted one lay, and has nothing to do with it. In the desktop app the other place may have a living project at the
 * same path: its unsaved change stays, and so does its chat, which only the agent's projects have.
 */
export function forgetKept({ edition, console: agent }: Pick<Workspace, "edition" | "console">, map: string): void {
  const folder = folderOf(map);
  // Beside a map that lies in no folder of its own there are other projects, and below it.
  const ofProject = `:${isProjectFolder(folder) ? `${folder}/` : map.slice(0, -extensionOf(map).length)}`;
  const others = placeOf(edition) === "merro" ? [`${CLOSING_MAP}/`] : [`${CLOSING_MAP}merro:`];
  if (!edition.MERRO) others.push("corvane.next.chat");
  const isOurs = (key: string) => key.startsWith("corvane.") && !others.some((start) => key.startsWith(start));
  for (const key of keptKeys()) if (isOurs(key) && key.includes(ofProject)) keepText(key, null);
  if (edition.MERRO) agent?.forgetChat(map);
}
