import { h } from "../../base";
import { Dialogs } from "../../frame";
import type { DialogAction } from "../../frame/types";
import { Geomag } from "../../geometry";
import { madeLink } from "../page/maker";
import type { Workspace } from "../types";
import { versionOf } from "./version";

type Needs = Pick<Workspace, "build" | "edition" | "storage" | "commands">;

export function aboutDialog(ws: Needs): void {
  const { edition, commands } = ws;
  const version = versionOf(ws);
  const guide: DialogAction = {
    label: "The guide",
    run: () => void setTimeout(() => commands.run("help.guide")), // this dialog has closed by then
  };
  Dialogs.open({
    title: "About Corvane",
    body: h(
      "div",
      { class: "about" },
      h("p", { class: "wordmark", text: "Corvane" }),
      h("p", { text: `Corvane${version && `, version ${version}`}${edition.OFFLINE ? " (offline)" : ""}` }),
      h("p", { class: "hint", text: ABOUT }),
      Geomag.ready() && h("p", { class: "hint", text: MODELS }),
      !edition.NOTICES && h("p", {}, noticesLink()), // else the Help menu has them
      edition.VIEWER && h("p", {}, madeLink("made-link")),
    ),
    actions: [...(commands.get("help.guide") ? [guide] : []), { label: "Close", primary: true }],
  });
}

/** The terms of what others made: a text that the page carries inside it, else the file beside it. */
function noticesLink(): HTMLAnchorElement {
  const carried = document.getElementById("asset-notices")?.textContent;
  const type = "text/plain;charset=utf-8";
  const href = carried ? URL.createObjectURL(new Blob([carried], { type })) : "THIRD-PARTY-NOTICES.txt";
  return h("a", { href, target: "_blank", text: "Third-party notices" });
}

const ABOUT =
  "The Corvane Deed Research System is designed to expedite boundary research workflows and get surveyors out in the field faster and more informed. Your files stay readable by every version of Corvane.";
const MODELS =
  "Magnetic declinations are suggested by two models: gufm1 (A. Jackson, A. R. T. Jonkers and M. R. Walker, “Four centuries of geomagnetic secular variation from historical records”, Philosophical Transactions of the Royal Society A, volume 358, 2000), used with its author's permission, and IGRF-14 by IAGA Working Group V-MOD.";
