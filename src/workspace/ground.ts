import { buildRecord, desktopBridge } from "../base";
import type { BuildRecord } from "../base/types";
import { Menus } from "../frame";
import type { Commands } from "../frame/types";
import { LocalApi, ServerApi } from "../store";
import { type Edition, editionOf, servedAs } from "./page/edition";
import { modulesHere } from "./page/modules";
import { toast } from "./page/notices";
import { type StartPlace, takePlace } from "./page/place";
import { createSettings, type Settings } from "./page/settings";
import { createProjectVersion, type ProjectVersion } from "./projects/project-version";

/** The one door to project data. */
export type Storage = typeof LocalApi;
/** The page's link to the server behind that door: how far apart the two are, who is signed in, what wakes it. */
export type Connection = typeof ServerApi;

/** What everything stands on. It is whole before any window is made. */
export interface Ground {
  readonly build: BuildRecord;
  readonly edition: Edition;
  /** What the page opens on. */
  readonly place: StartPlace;
  readonly storage: Storage;
  readonly connection: Connection;
  /** What is kept on this device, and the sections of the settings window. */
  readonly settings: Settings;
  /** The open project's newest version. */
  readonly versions: ProjectVersion;
  readonly commands: Commands;
  /** A passing line in the window that the user works in; 0 ms is the usual time. */
  toast(text: string, isError?: boolean, ms?: number): HTMLElement;
}

export function makeGround(): Ground {
  const build = buildRecord();
  const { viaShell } = ServerApi;
  const edition = editionOf({ build, bridge: desktopBridge(), viaShell, ...servedAs(), ...modulesHere() });
  const settings = createSettings();
  return {
    build,
    edition,
    place: takePlace({ edition, settings, storage: LocalApi }),
    storage: LocalApi,
    connection: ServerApi,
    settings,
    versions: createProjectVersion(),
    commands: Menus.createCommands(),
    toast,
  };
}
