import type { MenuItem } from "../../frame/types";
import type { Behind } from "./front";
import { offerJobCommands } from "./jobs/commands";
import type { ConsoleHost } from "./types";

/** The agent's commands. They stand from the start, whether or not what carries them out is here yet. */
export function offerCommands(host: ConsoleHost, behind: Behind): void {
  const { commands, edition, manager, chat } = host;
  if (!edition.MERRO) return;
  offerJobCommands(host, behind);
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
  return [{ command: "merro.ask" }, { command: "merro.jobs" }];
}
