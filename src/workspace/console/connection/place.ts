import { desktopBridge, pause } from "../../../base";
import type { ConsoleHost } from "../types";
import type { SignIn } from "./parts";

const TRIES = 4;
const TRY_AGAIN_MS = 500;

const READY_MS = 8000;

type Host = Pick<ConsoleHost, "map" | "isSavingChain" | "isAsking" | "settings" | "toast" | "copy" | "reload">;

/** Goes to the agent's projects or back to this device's, but never over a change that isn't saved. */
export const createPlace =
  ({ map, isSavingChain, isAsking, settings, toast, copy, reload }: Host): SignIn["merroPlace"] =>
  async (withMerro) => {
    const soon = () => pause(TRY_AGAIN_MS);
    const isUnsaved = () => map.unsaved || isSavingChain();
    if (withMerro && isAsking()) {
      // Signing in takes a while, and the owner works on meanwhile: what they are typing would go with the page.
      toast("Merro is ready. Corvane opens its projects once you have closed this window.", false, READY_MS);
      while (isAsking()) await soon();
    }
    for (let tried = 0; isUnsaved() && tried < TRIES; tried++) {
      await map.flushSave().catch(() => {}); // it is still unsaved, then
      if (isUnsaved()) await soon();
    }
    const leave = () =>
      desktopBridge()
        ?.merroLeave?.()
        .catch(() => {}); // the page opens on this device's projects all the same
    if (isUnsaved()) {
      toast("Your last change isn't saved yet. Try again in a moment.", true);
      if (withMerro) await leave();
      return false;
    }
    if (!withMerro) {
      settings.set("merroLeft", true);
      await copy?.drop().catch(() => {}); // the agent's next project takes its place
      await leave();
    }
    reload();
    return true;
  };
