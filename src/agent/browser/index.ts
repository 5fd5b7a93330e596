import { atRest, h, pause } from "../../base";
import { icon } from "../../frame";
import type { BrowserHandle, BrowserWindow, MerroBrowserDeps } from "./types";
import type { Whole } from "./window";

/** The window is made on the first turn after its caller's: only then can anybody say whether it is open. */
function attach(deps: MerroBrowserDeps): BrowserHandle {
  let whole: Whole | null = null;
  const title = h("h2", { class: "pane-title", text: "Browser" });
  // The window manager puts its own buttons into the header, as soon as this returns.
  deps.el.replaceChildren(h("div", { class: "pane-head" }, icon("browser"), title));
  const coming = pause(0)
    .then(atRest)
    .then(() => import("./window"))
    .then(({ createWindow }) => {
      whole = createWindow(deps);
      void whole.look();
      return whole;
    });
  coming.catch((error) => {
    console.error("The Browser window didn't load:", error);
    deps.el.append(
      h("p", { class: "hint web-empty", text: "Corvane couldn't load this window. Reload the page to try again." }),
    );
  });
  const then = (step: (whole: Whole) => unknown) => void coming.then(step, () => {});

  const { device } = deps;
  return {
    look: () => then(({ look }) => look()),
    nudge: () => whole?.nudge(),
    show: (id) => then(({ show }) => show(id)),
    forSource: (id, source) => then(({ forSource }) => forSource(id, source)),
    openDevice: device ? async (url, purpose) => (await coming).own.open(url, purpose) : null,
    showMerro: device?.demo ? async (url, source) => (await coming).demo.showAt(url, source) : null,
    get sessions() {
      return whole?.core.state.list ?? [];
    },
    get current() {
      return whole?.core.state.cur ?? "";
    },
    get devices() {
      return [...(whole?.core.state.tabs.values() ?? [])].map((tab) => ({ ...tab }));
    },
    get live() {
      return whole?.live ?? "";
    },
    get screen() {
      return whole?.screen ?? "";
    },
  };
}

export const MerroBrowser: BrowserWindow = { attach };
