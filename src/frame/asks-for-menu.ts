import { CorvaneKeys } from "./keys/keymap";

/** Whether a press asks for the menu of what lies there: with the right button, or on a Mac with Control held. */
export const asksForMenu = ({ button, ctrlKey }: MouseEvent): boolean =>
  button === 2 || (button === 0 && ctrlKey && CorvaneKeys.isMac);
