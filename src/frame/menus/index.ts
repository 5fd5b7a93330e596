import { CorvaneKeys } from "../keys/keymap";
import { attach } from "./bar";
import { createCommands } from "./commands";

export const Menus = {
  createCommands,
  attach,
  shortcutLabel: CorvaneKeys.labelOf,
  normalize: CorvaneKeys.normalize,
};
