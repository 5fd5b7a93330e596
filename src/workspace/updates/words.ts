import { buildRecord } from "../../base";
import { MAKER } from "../page/maker";

/** What the desktop app says of its updates: a state and a version. Every word about them is the page's. */
export interface UpdateWord {
  /**
   * "ready": it is installed as the app closes. "available": this copy can't install it. "unchecked": nobody could be
   * asked for days. "current": there is none.
   */
  state: string;
  version: string;
}

/** As this edition calls itself. */
const appName = (): string => (buildRecord().viewer ? "Corvane Viewer" : "Corvane");

export const UPDATE_WORDS = {
  ready: (version: string) => `${appName()} ${version} is ready.`,
  restart: "Restart to Update",
  later: "Later",
  readyAbout: (version: string) => `${appName()} ${version} is ready. It installs the next time ${appName()} closes.`,
  available: (version: string) => `${appName()} ${version} is out. Download it from ${MAKER.siteName}.`,
  download: "Download Update",
  unchecked: () => `${appName()} couldn't check for updates. You can download the latest from ${MAKER.siteName}.`,
  keepTitle: "Your work isn't kept yet",
  keep: () =>
    `${appName()} can't keep this work on this computer just now, so restarting would lose it. Download your project first.`,
  downloadProject: "Download Project",
};

/** Three whole numbers, as in 3.2.8; anything else is no version that could be offered. */
export const updateVersion = (version: unknown): string =>
  typeof version === "string" && /^\d+\.\d+\.\d+$/.test(version) ? version : "";
