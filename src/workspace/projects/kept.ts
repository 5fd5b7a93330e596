import { folderOf, keepText, keptKeys } from "../../base";
import type { Workspace } from "../types";

/**
 * Forgets what this device keeps of a project: its chat, its timeline's date, its views. A new project may lie where a
 * deleted one lay, and has nothing to do with it.
 */
export function forgetKept({ console: agent }: Pick<Workspace, "console">, map: string): void {
  const inFolder = `:${folderOf(map)}/`;
  for (const key of keptKeys()) if (key.startsWith("corvane.") && key.includes(inFolder)) keepText(key, null);
  agent?.forgetChat(map);
}
