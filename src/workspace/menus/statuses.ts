/** An instrument's review statuses in the menus' order: the command "edit.mark." and a status sets it. */
export const STATUS_ITEMS: readonly (readonly [status: string, label: string, shortcut?: string])[] = [
  ["verified", "Verified", "Mod+Shift+V"],
  ["questioned", "Questioned"],
  ["unreviewed", "Unreviewed"],
  ["missing", "Missing (not found yet)"],
];
