import type { MenuItem } from "../../frame/types";
import type { Behind } from "./front";
import type { ConsoleHost } from "./types";

/** The agent's commands. They stand from the start, whether or not what carries them out is here yet. */
export function offerCommands({ commands, edition, manager, chat }: ConsoleHost, _behind: Behind): void {
  if (!edition.MERRO) return;
  commands.register({
    id: "merro.ask",
    label: "Ask Merro…",
    shortcut: "/",
    keyWhat: "Ask Merro",
    hint: "Open the chat with Merro",
    run() {
      manager.open("chat");
      chat.input.focus({ preventScroll: true });
    },
  });
}

/** The Merro menu, made afresh each time it opens. */
export function merroItems(_host: ConsoleHost, _behind: Behind): MenuItem[] {
  return [{ command: "merro.ask" }];
}
