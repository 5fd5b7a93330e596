import type { Commands, ItemList, MenuItem, MenuItems } from "../../frame/types";

/**
 * A menu without the commands that this copy doesn't have, submenus included, and without the lines that would then
 * stand beside each other or at an end.
 */
export function offered(items: MenuItems, commands: Commands): MenuItems {
  if (typeof items === "function") return () => here(items(), commands);
  return here(items, commands);
}

function here(items: ItemList, commands: Commands): MenuItem[] {
  const shown: MenuItem[] = [];
  let line: MenuItem | null = null;
  for (const item of items) {
    if (!item || (item.command && !commands.get(item.command))) continue;
    if (item.separator) {
      line = item;
      continue;
    }
    if (line && shown.length) shown.push(line);
    line = null;
    shown.push(item.items ? { ...item, items: offered(item.items, commands) } : item);
  }
  return shown;
}
