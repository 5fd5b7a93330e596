import { h } from "../../base";
import { CorvaneRealms, CorvaneReport } from "../../frame";

const SHOWN_MS = 2600;
const ERROR_SHOWN_MS = 5000;

/** A passing line in the window that the user works in. A failure waits for whoever is in another tab just then. */
export function toast(text: string, isError = false, ms = 0): HTMLElement {
  if (isError) CorvaneReport.note("error", `Shown: ${text}`);
  const line = h("div", { class: isError ? "toast err" : "toast", role: "status", text });
  const doc = CorvaneRealms.active();
  const area = areaOf(doc);
  if (doc.hidden) for (const other of [...area.children]) if (other.textContent === text) other.remove(); // told once is enough
  area.append(line);
  const pass = () => {
    if (isError && doc.hidden) doc.addEventListener("visibilitychange", passLater, { once: true });
    else line.remove();
  };
  const passLater = () => void setTimeout(pass, ms || (isError ? ERROR_SHOWN_MS : SHOWN_MS));
  passLater();
  return line;
}

function areaOf(doc: Document): Element {
  const area = doc.querySelector(".toasts") ?? h("div", { class: "toasts", "aria-live": "polite" });
  if (!area.isConnected) doc.body.append(area);
  return area;
}
