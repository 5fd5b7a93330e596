export type * from "./ask";
export type * from "./combos";
export type * from "./dialog";
export type * from "./icons";
export type * from "./keymap";
export type { ButtonOptions, Chip, Group, Line, Row, RowOptions } from "./pieces";
export type * from "./realms";
export type * from "./sectioned";
