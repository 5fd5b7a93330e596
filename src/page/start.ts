// First: its log for reports hears from its loading on.

import * as chain from "../chain";
import * as deedmap from "../deedmap";
import * as frame from "../frame";
import * as geometry from "../geometry";
import * as store from "../store";
import * as views from "../views";
import * as workspace from "../workspace";

/** Host pages, the desktop app and the console find every interface object on the window, under its own name. */
export function start(): void {
  Object.assign(window, frame, chain, geometry, store, deedmap, views);
  workspace.start();
}
