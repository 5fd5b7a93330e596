import { desktopBridge } from "../../../base";
import type { ConsoleHost } from "../types";
import type { SignIn } from "./parts";

const TRIES = 4;
const TRY_AGAIN_MS = 500;

type Host = Pick<ConsoleHost, "map" | "settings" | "toast" | "copy" | "reload">;

/** Goes to the agent's projects or back to this device's, but never over a change that isn't saved. */
export const createPlace =
  ({ map, settings, toast, copy, reload }: Host): SignIn["merroPlace"] =>
  async (withMerro) => {
    for (let tried = 0; map.unsaved && tried < TRIES; tried++) {
      await map.flushSave().catch(() => {}); // it is still unsaved, then
      if (map.unsaved) await new Promise((over) => setTimeout(over, TRY_AGAIN_MS));
    }
    const leave = () =>
      desktopBridge()
        ?.merroLeave?.()
        .catch(() => {}); // the page opens on this device's projects all the same
    if (map.unsaved) {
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
