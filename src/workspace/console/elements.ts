import { h } from "../../base";
import { icon } from "../../frame";
import type { IconName } from "../../frame/types";

/** The chat window's parts. Each is filled and listened to by the file that it belongs to. */
export interface ChatElements {
  /** The whole window. */
  readonly el: HTMLElement;
  readonly head: HTMLElement;
  /** Where the connection stands, and its button's place right after it. */
  readonly state: HTMLButtonElement;
  /** Sources that a job can't reach. */
  readonly down: HTMLButtonElement;
  readonly auto: HTMLButtonElement;
  /** Copy Transcript, in the trainer edition alone. */
  readonly copy: HTMLButtonElement;
  readonly clear: HTMLButtonElement;
  /** Strips between the header and the log: the menu task, jobs in other projects. */
  readonly strips: HTMLElement;
  readonly log: HTMLElement;
  /** The working card's. */
  readonly dock: HTMLElement;
  readonly files: HTMLElement;
  readonly form: HTMLFormElement;
  readonly attach: HTMLButtonElement;
  readonly file: HTMLInputElement;
  readonly input: HTMLTextAreaElement;
  readonly talk: HTMLButtonElement;
  readonly stop: HTMLButtonElement;
  readonly send: HTMLButtonElement;
}

/** Fills the chat's window. What waits for its first use is hidden. */
export function createElements(el: HTMLElement): ChatElements {
  const state = h("button", { id: "chatState", class: "chat-state", type: "button", text: "Not connected" });
  const down = tool("warning", "Merro can't reach a service it needs", { id: "chatDown", hidden: true });
  const auto = h("button", { id: "chatAuto", class: "chat-auto", type: "button", role: "switch" });
  auto.append(h("span", { text: "Auto" }), h("span", { class: "mb-switch" }));
  auto.setAttribute("aria-checked", "false");
  auto.hidden = true;
  const copy = tool("document", "Copy Transcript", { id: "chatCopy", hidden: true });
  const clear = tool("trash", "Clear chat", { id: "chatClear" });
  const title = h("h2", { class: "pane-title", text: "Merro" });
  const logo = h("span", { class: "chat-logo" }, icon("chat"));
  const head = h("header", { class: "pane-head chat-head" }, logo, title, state, down, auto, copy, clear);

  const strips = h("div", { class: "chat-strips" });
  const log = h("div", { id: "chatLog", class: "chat-log", role: "log", "aria-live": "polite", tabindex: 0 });
  log.setAttribute("aria-label", "Chat with Merro");
  const dock = h("div", { id: "chatDock", class: "chat-dock", hidden: true });
  const files = h("div", { id: "chatFiles", class: "chat-files", hidden: true });

  const attach = tool("attach", "Attach files for Merro", { id: "chatAttach", "aria-label": "Attach files" });
  const file = h("input", { id: "chatFile", type: "file", multiple: true, hidden: true });
  const input = h("textarea", { id: "chatInput", class: "field", rows: 1, placeholder: "Chat with Merro…" });
  input.setAttribute("aria-label", "Message Merro");
  const talk = tool("speak", "Speak your message", { id: "chatTalk", hidden: true });
  const stop = tool("stop", "Stop Merro", { id: "chatStop", hidden: true });
  const send = tool("send", "Send", { class: "icon-btn chat-send", type: "submit" });
  const form = h("form", { class: "chat-form" }, attach, file, input, talk, stop, send);

  el.classList.add("chat");
  el.replaceChildren(head, strips, log, dock, files, form);
  return {
    el,
    head,
    state,
    down,
    auto,
    copy,
    clear,
    strips,
    log,
    dock,
    files,
    form,
    attach,
    file,
    input,
    talk,
    stop,
    send,
  };
}

function tool(picture: IconName, label: string, more: Record<string, unknown>): HTMLButtonElement {
  const attributes = { type: "button", class: "icon-btn", title: label, "aria-label": label, ...more };
  return h("button", attributes, icon(picture));
}
