import type { BuildRecord, DesktopBridge } from "../../base/types";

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
  /** The desktop app can sign in to the agent. */
  DESK_CONNECT: boolean;
  /** The desktop app keeps the agent's documents on this device, and shows and removes them. */
  KEEPS: boolean;
  /** The agent's own browser can be watched. */
  BROWSER: boolean;
  /** The firm's server tells what the agent costs, and how its workers do. */
  COSTS: boolean;
  /** A trainer's server served the page: the agent's work shows from the inside. */
  TRAINER: boolean;
  /** The desktop app can show the notices of what it is built on. */
  NOTICES: boolean;
}

export interface Surroundings {
  build: BuildRecord;
  /** The desktop app's, on the window. */
  bridge: DesktopBridge | null;
  /** The store is the agent's server, reached through the desktop app. */
  viaShell: boolean;
  /** The firm's server served the page. */
  served: boolean;
  /** As that server calls the page. */
  serves?: string;
  /** The modules that speak with the agent came along. */
  agent: boolean;
  /** The one that shows the agent's browser. */
  browser: boolean;
  /** Those that change a chain by hand. */
  editing: boolean;
}

export function editionOf(around: Surroundings): Edition {
  const { build, bridge, viaShell, served, serves, agent, browser, editing } = around;
  const OFFLINE = build.offline === true;
  const DESKTOP = OFFLINE && build.desktop === true && bridge !== null;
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
    DESK_CONNECT: DESKTOP && !!bridge?.merroConnect,
    KEEPS: DESKTOP && !VIEWER && canKeep(bridge),
    BROWSER: MERRO && browser && (served || viaShell),
    COSTS: MERRO && served,
    TRAINER: MERRO && serves === "trainer",
    NOTICES: !!bridge?.openNotices,
  };
}

const canKeep = (bridge: DesktopBridge | null): boolean =>
  !!(bridge?.keptDocumentsSize && bridge.showKeptDocuments && bridge.removeKeptDocuments);

/** What the firm's server wrote into the page. */
export function servedAs(): Pick<Surroundings, "served" | "serves"> {
  const meta = (name: string) => document.querySelector<HTMLMetaElement>(`meta[name="${name}"]`);
  return { served: meta("corvane-server") !== null, serves: meta("corvane-edition")?.content };
}
