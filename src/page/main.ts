import "./styles/index.css";
import * as agent from "../agent";
import * as chain from "../chain";
import * as deedmap from "../deedmap";
import * as editing from "../editing";
import * as frame from "../frame";
import * as geometry from "../geometry";
import * as store from "../store";
import * as views from "../views";
import * as workspace from "../workspace";

// Host pages, the desktop app and the console find every interface object on the window, under its own name. These
// begin with a capital; the folders' helpers are for each other alone.
const exported = Object.entries({
  ...frame,
  ...chain,
  ...geometry,
  ...store,
  ...deedmap,
  ...views,
  ...editing,
  ...agent,
});
Object.assign(window, Object.fromEntries(exported.filter(([name]) => /^[A-Z]/.test(name))));

workspace.start();

// What only a question later on needs comes once the page has drawn its job.
const whenIdle = window.requestIdleCallback ?? ((run: () => void) => setTimeout(run, 2000));
addEventListener("load", () => whenIdle(() => void geometry.Geomag.load().catch(() => {})));
