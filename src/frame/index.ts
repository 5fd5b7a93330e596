export { Dialogs } from "./dialogs";
export { type Attributes, type Child, h, svg } from "./element";
export { ICON_NAMES, icon, iconMarkup } from "./icons";
export { CorvaneKeys } from "./keymap";
export { CorvaneRealms } from "./realms";
