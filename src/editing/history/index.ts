import { fetchedAtRest, h, messageOf } from "../../base";
import { Dialogs } from "../../frame";
import type { CorvaneHistoryDeps, HistoryWindow, ProjectHistory } from "../types";
import type { Reverting } from "./make-current";
import { stateOf } from "./state";
import { group, revertMarks, whoKind } from "./versions";
import type { OpenHistory } from "./window";

/** The saved versions of the open project, which the firm's server keeps. */
function attach(deps: CorvaneHistoryDeps): HistoryWindow {
  const fetchContents = fetchedAtRest(() => Promise.all([import("./window"), import("./make-current")]));
  /** One for all windows: only one version is brought back at a time. */
  let reverting: Reverting | null = null;
  let shown: OpenHistory | null = null;

  function open() {
    const project = deps.project();
    if (!project?.dir) {
      deps.toast("Open a project first.", true);
      return undefined;
    }
    close();
    const status = h("p", { class: "hint", role: "status", text: "Loading the versions…" });
    const body = h("div", { class: "hist" }, status);
    const onClose = () => shown === mine && (shown = null);
    const dialog = Dialogs.open({ title: "History", cls: "hist-dlg", body, actions: [{ label: "Done" }], onClose });
    const mine: OpenHistory = { dialog, body, status, state: stateOf(project), isOpen: () => shown === mine };
    shown = mine;
    void fill(mine);
    return dialog;
  }

  async function fill(mine: OpenHistory): Promise<void> {
    try {
      const [{ showVersions }, { createReverting }] = await fetchContents();
      reverting ??= createReverting(deps);
      if (mine.isOpen()) showVersions(deps, reverting, mine);
    } catch (error) {
      mine.status.textContent = `Couldn't show this project's versions: ${messageOf(error)}`;
    }
  }

  const close = () => shown?.dialog.close();

  return {
    open,
    close,
    isOpen: () => shown !== null,
    get state() {
      return shown?.state ?? null;
    },
  };
}

export const CorvaneHistory: ProjectHistory = { attach, group, whoKind, revertMarks };
