import { h } from "../../base";
import { CorvaneRealms, CorvaneReport } from "../../frame";

const SHOWN_MS = 2600;
const ERROR_SHOWN_MS = 5000;

/** A passing line in the window that the user works in. */
export function toast(text: string, isError = false, ms = 0): HTMLElement {
  if (isError) CorvaneReport.note("error", `Shown: ${text}`);
  const line = h("div", { class: isError ? "toast err" : "toast", role: "status", text });
  areaOf(CorvaneRealms.active()).append(line);
  setTimeout(() => line.remove(), ms || (isError ? ERROR_SHOWN_MS : SHOWN_MS));
  return line;
}

function areaOf(doc: Document): Element {
  const area = doc.querySelector(".toasts") ?? h("div", { class: "toasts", "aria-live": "polite" });
  if (!area.isConnected) doc.body.append(area);
  return area;
}
