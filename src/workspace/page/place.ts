import { forget, isRecord, keep, keepText, keptText, ofTab } from "../../base";
import type { AgentProjectCopy } from "../agent-copy/types";
import type { Storage } from "../ground";
import type { Edition } from "./edition";
import type { SettingsStore } from "./settings";

/** What the page opens on. In the desktop app the device's projects and the agent's each have their own last map. */
export interface StartPlace {
  /** The agent isn't connected, and this copy of its last project shows in its place. */
  copy: AgentProjectCopy | null;
  /** The agent isn't connected and there is no copy: nothing opens until the user signs in or opens a project. */
  waits: boolean;
  /** This is the app's first page since it started, and nothing speaks against signing in to the agent by itself. */
  signsIn: boolean;
}

/** The map that the map window reopens, as JSON text. */
export const LAST_MAP = "corvane.dm.last";
/** With a map's path: its change that was on its way to the store as the page closed. */
export const CLOSING_MAP = "corvane.closing.map:";
const SEEN = "corvane.autoSignInDone";

interface Needs {
  edition: Pick<Edition, "DESKTOP" | "MERRO_DESK">;
  settings: SettingsStore;
  storage: { merroCopy: Pick<Storage["merroCopy"], "has"> };
}

export function takePlace({ edition, settings, storage }: Needs): StartPlace {
  const isFirst = isFirstPage();
  if (!edition.DESKTOP) return { copy: null, waits: false, signsIn: false };
  forget(LAST_MAP, ofTab); // its one window goes from place to place

  const isCopied = (map: string | null) => map !== null && storage.merroCopy.has(String(parsed(map)));
  const last = keptText(LAST_MAP);
  const here = edition.MERRO_DESK ? "merro" : "computer";
  const before = settings.get<unknown>("place", "computer") === "merro" ? "merro" : "computer";
  const left = settings.get<unknown>("merroLeft", false) === true; // the owner went back to this device's projects
  settings.set("merroLeft", false);
  const signsIn = isFirst && !left && !settings.get("merroNote", "");

  if (here === "computer" && before === "merro" && !left) {
    // The agent's project comes back with the agent. Until then nothing of the device takes its place.
    if (last !== null && !isCopied(last)) settings.set("lastMap.merro", last);
    const copy = keptCopy(settings);
    const isThere = copy !== null && storage.merroCopy.has(copy.map);
    if (isThere) keep(LAST_MAP, copy.map);
    else keepText(LAST_MAP, null);
    return { copy: isThere ? copy : null, waits: !isThere, signsIn };
  }
  if (here !== before) {
    if (!isCopied(last)) settings.set(`lastMap.${before}`, last);
    settings.set("place", here);
  }
  // Signed in again after a start without the agent, its map is where that start put it.
  if (here !== before || (here === "merro" && (last === null || isCopied(last))))
    keepText(LAST_MAP, settings.get<string | null>(`lastMap.${here}`, null));
  return { copy: null, waits: false, signsIn };
}

/** Marked for the window's life: reloads after a sign-in are no new start of the app. */
function isFirstPage(): boolean {
  const tab = () => sessionStorage;
  return keptText(SEEN, tab) === null && keepText(SEEN, "1", tab);
}

export function keptCopy(settings: SettingsStore): AgentProjectCopy | null {
  const copy = settings.get<unknown>("merroCopy", null);
  return isRecord(copy) && typeof copy.map === "string" ? (copy as unknown as AgentProjectCopy) : null;
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}
