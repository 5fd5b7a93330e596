import type { Later } from "../../context";
import type { ChatBar, ConsoleHost } from "../../types";

/** Shows, hides and opens the chat's window for the rest of the page. */
export function createChatBar(
  { edition, manager, chat }: Pick<ConsoleHost, "edition" | "manager" | "chat">,
  later: Later<"marks">,
): ChatBar {
  const isShown = () => edition.MERRO && manager.isOpen("chat");

  function setShown(on: boolean): void {
    if (!edition.MERRO) return;
    if (on) manager.open("chat");
    else manager.close("chat");
    later().marks.showWorking();
    if (on) chat.input.focus({ preventScroll: true });
  }

  return {
    unread: () => {}, // the window shows what is new by itself
    get state() {
      return { open: isShown() ? 1 : 0, hidden: !isShown() } as const;
    },
    get shown() {
      return isShown();
    },
    setOpen: (px) => setShown(px > 0),
    toggle: () => setShown(!isShown()),
    setShown,
  };
}
