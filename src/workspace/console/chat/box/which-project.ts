import { Dialogs } from "../../../../frame";
import type { Later } from "../../context";
import type { ConsoleHost } from "../../types";

/** The owner pressed, and before the message could go another project was on the map. */
export const PROJECT_CHANGED =
  "Another project was opened meanwhile, so nothing was sent. Send it again if it's about that one.";

/**
 * A chat stays on screen through the agent's work, also while another project is open on the map. Before anything is
 * sent then, the owner says which of the two it is about. False when it isn't to be sent.
 */
export function createWhichProject({ map }: Pick<ConsoleHost, "map">, later: Later<"store" | "following" | "form">) {
  return async (): Promise<boolean> => {
    const { store, following } = later();
    const { chatAt } = store;
    const open = map.path;
    if (!open || following.chatHeld !== open || !chatAt || chatAt === open) return true;

    const [theChats, theOpen] = [store.projName(chatAt), store.projName(open)];
    const about = await Dialogs.choose({
      title: "Which Project?",
      comesByItself: true,
      body: `This chat is about ${theChats}, and ${theOpen} is open on the map. Which is your message about?`,
      choices: [
        { label: "Cancel", value: null },
        { label: theChats, value: chatAt },
        { label: theOpen, value: open, primary: true },
      ],
    });
    if (about === chatAt) {
      await map.open(chatAt);
      return map.path === chatAt && store.chatAt === chatAt;
    }
    if (about !== open || map.path !== open) return false;
    const { form } = later();
    const { pending } = form; // they go with the message, though the chat changes under it
    following.showItsChat();
    form.pending = pending;
    form.renderFiles();
    return store.chatAt === open;
  };
}
