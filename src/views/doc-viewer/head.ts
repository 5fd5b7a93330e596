import { h } from "../../base";
import { icon } from "../../frame";
import type { IconName } from "../../frame/types";

/** The pane's head: what is open, and the tools for reading it. */
export function createHead() {
  const mark = tool(
    "highlight",
    "Mark words: drag a box over words in the deed to say what they name (a grantor or grantee, a monument, a line or a lot)",
    "doc-mark-words",
  );
  mark.setAttribute("aria-pressed", "false");
  const snap = tool("calendar", SNAP);
  snap.hidden = true;
  const toggle = tool("eye", "Show or hide the annotated description", "doc-toggle");
  const previous = tool("up", "Previous page", "doc-turn");
  const counter = h("span", { class: "doc-counter" });
  const next = tool("down", "Next page", "doc-turn");
  const zoomOut = tool("zoomOut", "Zoom out", "doc-zoom");
  const zoomIn = tool("zoomIn", "Zoom in", "doc-zoom");
  const fit = tool("fit", "Fit to width", "doc-zoom");
  const tools = [mark, snap, toggle, previous, counter, next, zoomOut, zoomIn, fit];
  const toolbar = h("div", { class: "doc-tools", role: "group", "aria-label": "Document" }, ...tools);
  const title = h("span", { class: "pane-subject" });
  const name = h("h2", { class: "pane-title", text: "Document Viewer" });
  const el = h("div", { class: "pane-head" }, icon("document"), name, title, toolbar);
  return { el, title, toolbar, mark, snap, toggle, previous, counter, next, zoomOut, zoomIn, fit };
}

const SNAP = "Snap the timeline to this document's signing date";

/** The snap button, as the timeline stands to the document's date. */
export function showSnap(button: HTMLElement, info: { title?: string; on?: boolean } | null): void {
  const label = info?.title || SNAP;
  button.hidden = !info;
  button.title = info?.on ? `${label} (the timeline is there)` : label;
  button.setAttribute("aria-label", label);
  button.setAttribute("aria-pressed", String(!!info?.on));
}

function tool(picture: IconName, label: string, more = ""): HTMLButtonElement {
  const attributes = { type: "button", class: `icon-btn ${more}`, title: label, "aria-label": label };
  return h("button", attributes, icon(picture));
}
