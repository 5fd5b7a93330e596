import { choose, prompt } from "./ask";
import { open } from "./dialog";
import { ignoreEarlyKeys } from "./early-keys";
import { ui } from "./pieces";
import { sectioned } from "./sectioned";

/** Every question the app asks, and every small window that is not docked. */
export const Dialogs = { open, prompt, choose, ignoreEarlyKeys, ui, sectioned };
