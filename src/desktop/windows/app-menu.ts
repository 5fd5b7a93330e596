import type { Platform } from "../types";

/**
 * The page draws its own menus. But macOS finds the keys for copying, pasting and quitting in the menu at the top of the
 * screen alone: without one, nothing could be pasted into a field.
 */
export function setAppMenu({ Menu }: Pick<Platform, "Menu">, platform: string): void {
  const isMac = platform === "darwin";
  Menu.setApplicationMenu(isMac ? Menu.buildFromTemplate([{ role: "appMenu" }, { role: "editMenu" }]) : null);
}
