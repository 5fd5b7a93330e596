import type { Session } from "electron";
import type { Copy } from "./shell/copy";
import type { OwnFiles } from "./shell/own-files";
import type { UpdateState } from "./update-checks";

export interface Told {
  state: UpdateState;
  version: string;
}

export interface UpdaterOptions extends Pick<Copy, "DEV" | "env" | "version"> {
  kind: "corvane" | "viewer" | null;
  /** The package's own name for the folder of downloads. */
  cacheName?: string;
  files: OwnFiles;
  send(told: Told): void;
  /** A network session of the updater's own. */
  session(): Session;
}

export interface UpdaterInstance {
  /** The downloaded version that waits to be installed. */
  ready(): string | null;
  /** What the page was told last. */
  last(): Told | null;
  checkSoon(): void;
  /** Quits, installs and starts the app again. False when it can't. */
  install(): boolean;
}

/** To come. */
export const Updater = { start: (_: UpdaterOptions): UpdaterInstance | null => null };
