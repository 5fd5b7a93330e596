import type { BuildRecord } from "../../base/types";

/** What this copy of the page is. Fixed for the page's life: a change of any of it always reloads the page. */
export interface Edition {
  /** The single-file copy: the desktop app, the offline copy, the Viewer. */
  OFFLINE: boolean;
  /** The desktop app's full edition. */
  DESKTOP: boolean;
  /** The view-only edition. */
  VIEWER: boolean;
  /** The modules that change a chain of title by hand came along. */
  EDITS: boolean;
  /** The desktop app on the projects of the firm's agent. */
  MERRO_DESK: boolean;
  /** The agent can be reached from here. */
  MERRO: boolean;
  /** The agent could be reached after a sign-in. */
  MERRO_SIGNIN: boolean;
  /** The chat has a window. */
  CHAT: boolean;
}

export interface Surroundings {
  build: BuildRecord;
  /** The desktop app's bridge is on the window. */
  desktop: boolean;
  /** The store is the agent's server, reached through the desktop app. */
  viaShell: boolean;
  /** The modules that speak with the agent came along. */
  agent: boolean;
  /** Those that change a chain by hand. */
  editing: boolean;
}

export function editionOf({ build, desktop, viaShell, agent, editing }: Surroundings): Edition {
  const OFFLINE = build.offline === true;
  const DESKTOP = OFFLINE && build.desktop === true && desktop;
  const VIEWER = build.viewer === true;
  const MERRO_DESK = DESKTOP && !!build.merro && viaShell;
  const MERRO = agent && (!OFFLINE || MERRO_DESK);
  const MERRO_SIGNIN = agent && !MERRO && !VIEWER;
  return {
    OFFLINE,
    DESKTOP,
    VIEWER,
    EDITS: editing && !VIEWER,
    MERRO_DESK,
    MERRO,
    MERRO_SIGNIN,
    CHAT: MERRO || MERRO_SIGNIN,
  };
}
