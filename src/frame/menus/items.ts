import { type Child, h } from "../../base";
import { CorvaneKeys } from "../keys/keymap";
import type { Command, Commands } from "./commands";
import { type MenuSlider, type SliderRow, sliderRow } from "./slider";

type Action = Partial<Omit<Command, "id" | "keySection" | "keyWhat" | "noTyping" | "global">>;

/** One entry of a menu. Its kind follows from its fields. */
export interface MenuItem extends Action {
  separator?: boolean;
  heading?: string;
  /** The heading is a whole menu's name, as in the one menu of a narrow window. */
  ofMenu?: boolean;
  /** The line "Nothing here yet". */
  empty?: boolean;
  slider?: MenuSlider;
  /** A registered command; the other fields go over its own. */
  command?: string;
  /** A submenu. */
  items?: MenuItems;
}

export type ItemList = readonly (MenuItem | null | undefined | false)[];
/** An operation is called each time the menu opens. */
export type MenuItems = ItemList | (() => ItemList);

export interface MenuRow {
  el: HTMLElement;
  label: string;
  enabled: boolean;
  run?: () => unknown;
  items?: MenuItems;
  slider?: SliderRow;
  /** Looks again whether it can be pressed: what it needs may come while its menu stands open. */
  check?(): void;
}

const EMPTY = "Nothing here yet";

export const listOf = (items: MenuItems): MenuItem[] =>
  (typeof items === "function" ? items() : items).filter((item) => !!item);

/** The entries as they are shown; only rows can be reached. */
export function build(items: readonly MenuItem[], commands: Commands, onSlide: (row: SliderRow) => void) {
  const rows: MenuRow[] = [];
  const elements = (items.length ? items : [{ empty: true }]).map((item) => {
    if (item.separator) return h("div", { class: "mb-sep", role: "separator" });
    if (item.heading !== undefined) {
      const cls = item.ofMenu ? "mb-heading of-menu" : "mb-heading";
      return h("div", { class: cls, role: "presentation", text: item.heading });
    }
    if (item.empty) return h("div", { class: "mb-empty", role: "presentation", text: EMPTY });
    const row = item.slider ? slidingRow(item, item.slider, onSlide) : rowOf(item, commands);
    rows.push(row);
    return row.el;
  });
  return { elements, rows };
}

function slidingRow({ label = "", hint }: MenuItem, slider: MenuSlider, onSlide: (row: SliderRow) => void): MenuRow {
  const row = sliderRow(label, slider, onSlide);
  if (hint) row.el.title = hint;
  return { el: row.el, label, enabled: true, slider: row };
}

function rowOf(item: MenuItem, commands: Commands): MenuRow {
  const command = item.command ? commands.get(item.command) : null;
  const { icon, shortcut, hint, badge }: Action = { ...command, ...defined(item) };
  const label = item.label ?? command?.label ?? item.command ?? "";
  const run = item.run ?? (command ? () => commands.run(command.id) : undefined);
  const isEnabled = item.enabled ?? command?.enabled;
  const ticked = (item.checked ?? command?.checked)?.();
  const is = (kind: "checkbox" | "radio" | "toggle") => !!(item[kind] || command?.[kind]) && ticked !== undefined;

  const el = h(
    "div",
    {
      class: ["mb-item", is("checkbox") && "box", is("toggle") && "toggle"].filter(Boolean).join(" "),
      role: ticked === undefined ? "menuitem" : is("radio") ? "menuitemradio" : "menuitemcheckbox",
      tabindex: -1,
      title: hint || null,
      "aria-checked": ticked === undefined ? null : String(!!ticked),
      "aria-haspopup": item.items ? "menu" : null,
      "aria-expanded": item.items ? "false" : null,
      "aria-keyshortcuts": shortcut ? shortcut.replace("Mod", CorvaneKeys.isMac ? "Meta" : "Control") : null,
    },
    silent("mb-check", ticked && !is("toggle") ? "✓" : ""),
    icon ? h("span", { class: "mb-icon", html: icon }) : null,
    h("span", { class: "mb-label", text: label }),
    badge ? h("span", { class: "mb-badge", text: badge }) : null,
    silent("mb-key", item.items ? "›" : shortcut ? CorvaneKeys.labelOf(shortcut) : ""),
    is("toggle") ? silent("mb-switch", "") : null,
  );
  const row: MenuRow = { el, label, enabled: false, run, items: item.items, check };
  function check(): void {
    row.enabled = !!item.items || (!!run && (isEnabled?.() ?? true));
    el.ariaDisabled = row.enabled ? null : "true";
  }
  check();
  return row;
}

const silent = (cls: string, text: string): Child => h("span", { class: cls, "aria-hidden": "true", text });

const defined = (item: MenuItem): MenuItem =>
  Object.fromEntries(Object.entries(item).filter(([, value]) => value !== undefined && value !== null));
