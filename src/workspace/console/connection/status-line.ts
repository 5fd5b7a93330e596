import { h } from "../../../base";
import type { ConsoleHost } from "../types";

export interface StatusLine {
  /** `isWell`: the look of a connected agent. */
  setTag(words: string, title: string, isWell: boolean): void;
  /** The one button beside it; empty for none. */
  setButton(label: string): void;
}

const HINTS = new Map([
  ["Sign In", "Sign in to use Merro"],
  ["Try Again", "Look for Merro again"],
]);
const CONNECTS = "Corvane wakes Merro if it's asleep, waits while it starts, and connects again";

type Host = Pick<ConsoleHost, "chat" | "edition" | "storage">;

/** Where the connection stands, in the chat's header. `runs` are the buttons that do something else than connect. */
export function createStatusLine(
  { chat, edition, storage }: Host,
  runs: Record<string, () => void>,
  connect: () => void,
): StatusLine {
  const { state } = chat;
  let button: HTMLButtonElement | null = null;

  void storage.init().then(() => {
    state.disabled = !edition.MERRO || !storage.server; // there is no connection to look into
  });

  return {
    setTag(words, title, isWell) {
      state.textContent = words;
      state.title = title;
      state.classList.toggle("ok", isWell);
    },
    setButton(label) {
      if (button?.textContent === label) return;
      button?.remove();
      button = label
        ? h("button", {
            type: "button",
            class: "btn small chat-connect",
            text: label,
            title: HINTS.get(label) ?? CONNECTS,
            onclick: runs[label] ?? connect,
          })
        : null;
      if (button) state.after(button);
    },
  };
}
