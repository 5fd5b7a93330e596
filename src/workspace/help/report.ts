import { h } from "../../base";
import { CorvaneRealms, CorvaneReport, icon } from "../../frame";
import type { ReportContext } from "../../frame/types";
import { $ } from "../page/basics";
import type { Workspace } from "../types";
import { versionOf } from "./version";

type Needs = Pick<Workspace, "build" | "edition" | "storage" | "map" | "chain" | "panes" | "manager">;

const HINT =
  "Report a bug: say what went wrong, and it goes to the Corvane team with Corvane's and Merro's logs and Merro's work of the last two days";

/** What every report carries beside the user's words. */
function reportContext(ws: Needs): ReportContext {
  const { edition, map, chain, panes, manager } = ws;
  return {
    version: versionOf(ws),
    edition: edition.MERRO ? "merro" : edition.MERRO_SIGNIN ? "sign-in" : "viewer",
    project: { map: map.path ?? "", chain: chain.path ?? "" },
    title: map.doc?.title ?? "",
    windows: panes.map(({ id }) => id).filter(manager.isOpen),
  };
}

/** Asks what happened. Only a firm's server takes reports, and one is written at a time. */
export function openReport(ws: Needs, bug = false): void {
  if (CorvaneRealms.query(".rp-dlg")) return;
  void CorvaneReport.open({ api: ws.storage, context: () => reportContext(ws), bug });
}

/** The insect in the app bar. It shows once the store has found a server that takes reports. */
export function addBugButton(ws: Needs): void {
  const button = h(
    "button",
    {
      type: "button",
      id: "bugReportBtn",
      class: "bar-btn",
      hidden: true,
      title: HINT,
      "aria-label": "Report a bug",
      onclick: () => openReport(ws, true),
    },
    icon("bug"),
  );
  $("#menubar").after(button);
  ws.storage.init().then(
    () => {
      button.hidden = !ws.storage.server;
    },
    () => {}, // the start says what failed
  );
}
