import type { BrowserWindow } from "./types";

/** To come. Until then no page has the window. */
export const MerroBrowser: BrowserWindow | undefined = undefined;
