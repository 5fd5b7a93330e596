import type { CorvaneHistoryDeps, HistoryWindow, ProjectHistory } from "../types";
import { createReverting } from "./make-current";
import { group, revertMarks, whoKind } from "./versions";
import { type OpenHistory, openWindow } from "./window";

/** The saved versions of the open project, which the firm's server keeps. */
function attach(deps: CorvaneHistoryDeps): HistoryWindow {
  const reverting = createReverting(deps);
  let shown: OpenHistory | null = null;

  function open() {
    const project = deps.project();
    if (!project?.dir) {
      deps.toast("Open a project first.", true);
      return undefined;
    }
    close();
    const mine = openWindow({ deps, project, reverting, onClose: () => shown === mine && (shown = null) });
    shown = mine;
    return mine.dialog;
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
