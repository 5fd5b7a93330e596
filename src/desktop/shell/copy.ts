import { readFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { recordOf } from "../../base";
import { tried } from "../tried";
import type { Host, Platform } from "../types";

/** What this copy of the app is. Settled before anything else, for the life of the process. */
export interface Copy {
  /** It runs from its sources. */
  DEV: boolean;
  /** An environment variable: a packaged copy reads none. */
  env(name: string): string | undefined;
  /** The folder that the page and its files are served from. */
  APP_DIR: string;
  PREVIEW: boolean;
  VIEWER: boolean;
  PAGE: string;
  /** It has an agent, and keeps its documents. */
  isFull: boolean;
  name: string;
  title: string;
  version: string;
  /** Where the updater keeps what it downloads, as the package says. */
  updaterCache?: string;
}

const FULL_PAGE = "Corvane.html";

/** `folder` holds the main program. */
export function copyOf(app: Pick<Platform["app"], "isPackaged" | "getVersion">, host: Host, folder: string): Copy {
  const DEV = !app.isPackaged;
  const env = (name: string) => (DEV ? host.env[name] : undefined);
  const package_ = packageIn(folder);
  const flag = (field: string, variable: string) => (DEV ? env(variable) === "1" : package_[field] === true);
  const PREVIEW = flag("corvanePreview", "CORVANE_PREVIEW");
  const VIEWER = !PREVIEW && flag("corvaneViewer", "CORVANE_VIEWER");
  const PAGE = VIEWER ? "Corvane-Viewer.html" : PREVIEW ? "Corvane-preview.html" : env("CORVANE_PAGE") || FULL_PAGE;
  const given = env("CORVANE_APP_DIR");
  const cache = package_.corvaneUpdaterCache;
  return {
    DEV,
    env,
    APP_DIR: given ? resolve(given) : join(folder, "app"),
    PREVIEW,
    VIEWER,
    PAGE,
    isFull: PAGE === FULL_PAGE,
    name: VIEWER ? "Corvane Viewer" : PREVIEW ? "Corvane Preview" : "Corvane",
    title: VIEWER ? "Corvane Viewer" : "Corvane",
    version: DEV ? String(package_.version ?? "") : app.getVersion(),
    updaterCache: !DEV && typeof cache === "string" ? cache : undefined,
  };
}

/** What it can't say counts as absent. */
const packageIn = (folder: string): Record<string, unknown> =>
  recordOf(tried(() => JSON.parse(readFileSync(join(folder, "package.json"), "utf8"))));
