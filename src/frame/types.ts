export type * from "./combos";
export type * from "./keymap";
export type * from "./realms";
