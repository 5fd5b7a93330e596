import { h, messageOf } from "../../base";
import { Dialogs } from "../../frame";
import type { DialogHandle } from "../../frame/types";
import type { FinderDeps, FinderHost } from "./types";

/** Find Your Registry: from where the land is to the offices that keep its records. */
export const CorvaneFinder = {
  /** The element is filled a moment later. */
  mount(deps: FinderDeps, host: FinderHost): HTMLElement {
    const element = h("div", { class: "src-finder" });
    import("./whole").then(
      ({ fillFinder }) => fillFinder(element, deps, host),
      (error) => host.setStatus(messageOf(error), true),
    );
    return element;
  },

  /** In a dialog of its own. */
  open(deps: FinderDeps): DialogHandle {
    const body = h("div");
    const dialog = Dialogs.open({ title: "Find your registry", wide: true, body, actions: [{ label: "Close" }] });
    const openRegistry = (id: string) => {
      dialog.close();
      deps.openRegistry(id);
    };
    body.append(CorvaneFinder.mount({ ...deps, openRegistry }, dialog));
    return dialog;
  },
};
