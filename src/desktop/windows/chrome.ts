import type { BrowserWindow } from "electron";

const BUTTONS = 16;
const LEFT = 12;
const BAR = { usual: 44, nano: 30 };
const HEAD = { usual: 36, nano: 26 };

/** How large everything is drawn, and whether bars are in their thinner form. */
export interface Look {
  scale: number;
  isNano: boolean;
}

/** On macOS the system draws its window buttons over the page's bar; they stand in its middle. */
export function placeButtons(window: BrowserWindow, kind: "main" | "own", { scale, isNano }: Look): void {
  const heights = kind === "main" ? BAR : HEAD;
  const height = isNano ? heights.nano : heights.usual;
  window.setWindowButtonPosition?.({ x: LEFT, y: Math.round((height * scale - BUTTONS) / 2) });
}

const AFTER_BUTTONS = (px: number) => `calc(env(titlebar-area-x, 0px) + ${px}px)`;

/** The page's bar is the window's title bar: it drags the window, and what can be pressed in it takes its clicks. */
export const DRAG_REGIONS = `
  .appbar { -webkit-app-region: drag; padding-left: ${AFTER_BUTTONS(14)} !important; }
  body.nano .appbar { padding-left: ${AFTER_BUTTONS(6)} !important; }
  .appbar :is(button, a, input, .menubar, [role="menubar"]) { -webkit-app-region: no-drag; }
`;
