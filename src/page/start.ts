import * as chain from "../chain";
import * as geometry from "../geometry";
import * as store from "../store";

/** Host pages, the desktop app and the console find every interface object on the window, under its own name. */
export function start(): void {
  Object.assign(window, chain, geometry, store);
}
