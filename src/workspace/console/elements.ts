import { h } from "../../base";
import { icon } from "../../frame";
import type { IconName } from "../../frame/types";

/** The chat window's parts. Each is filled and listened to by the file that it belongs to. */
export type ChatElements = Readonly<ReturnType<typeof createElements>>;

/** Fills the chat's window. What waits for its first use is hidden. */
export function createElements(el: HTMLElement) {
  const auto = h("button", { id: "chatAuto", class: "chat-auto", type: "button", role: "switch" });
  auto.append(h("span", { text: "Auto" }), h("span", { class: "mb-switch" }));
  auto.setAttribute("aria-checked", "false");
  auto.hidden = true;
  const inHead = {
    /** Where the connection stands, and its button's place right after it. */
    state: h("button", { id: "chatState", class: "chat-state", type: "button", text: "Not connected" }),
    /** Sources that a job can't reach. */
    down: tool("warning", "Merro can't reach a service it needs", { id: "chatDown", hidden: true }),
    auto,
    /** In the trainer edition alone. */
    copy: tool("document", "Copy Transcript", { id: "chatCopy", hidden: true }),
    clear: tool("trash", "Clear chat", { id: "chatClear" }),
  };
  const title = h("h2", { class: "pane-title", text: "Merro" });
  const logo = h("span", { class: "chat-logo" }, icon("chat"));
  const head = h("div", { class: "pane-head chat-head" }, logo, title, ...Object.values(inHead));

  /** Between the header and the log: the menu task, jobs in other projects. */
  const strips = h("div", { class: "chat-strips" });
  const log = h("div", { id: "chatLog", class: "chat-log", role: "log", "aria-live": "polite", tabindex: 0 });
  log.setAttribute("aria-label", "Chat with Merro");
  /** The working card's. */
  const dock = h("div", { id: "chatDock", class: "chat-dock", hidden: true });
  const files = h("div", { id: "chatFiles", class: "chat-files", hidden: true });

  const input = h("textarea", { id: "chatInput", class: "field", rows: 1, placeholder: "Chat with Merro…" });
  input.setAttribute("aria-label", "Message Merro");
  const inForm = {
    attach: tool("attach", "Attach files for Merro", { id: "chatAttach", "aria-label": "Attach files" }),
    file: h("input", { id: "chatFile", type: "file", multiple: true, hidden: true }),
    input,
    talk: tool("speak", "Speak your message", { id: "chatTalk", hidden: true }),
    stop: tool("stop", "Stop Merro", { id: "chatStop", hidden: true }),
    send: tool("send", "Send", { class: "icon-btn chat-send", type: "submit" }),
  };
  const form = h("form", { class: "chat-form" }, ...Object.values(inForm));

  el.classList.add("chat");
  el.replaceChildren(head, strips, log, dock, files, form);
  return { el, head, ...inHead, strips, log, dock, files, form, ...inForm };
}

function tool(picture: IconName, label: string, more: Record<string, unknown>): HTMLButtonElement {
  const attributes = { type: "button", class: "icon-btn", title: label, "aria-label": label, ...more };
  return h("button", attributes, icon(picture));
}
