import type { DesktopBridge } from "../../base/types";
import type { Api, ApiJSON } from "../../store/types";

/** What the console uses of the Browser window. */
export interface BrowserHandle {
  /** Brings a browser on the agent's server to the front. */
  show(id: string): void;
  /** This browser was opened for a source that a job can't reach. */
  forSource(id: string, source: { job: string; id: string; name: string }): void;
  /** A tab of the owner's own browser: its id, or empty. In the desktop app alone. */
  openDevice?(url: string, purpose: { name?: string; source?: unknown; setup?: unknown }): Promise<string>;
  /** A tab for a demonstration. Where the desktop app offers them. */
  showMerro?(url: string, source: { registry: string; name: string; kind: string; kind_name: string }): unknown;
  /** Looks once, shortly after the last of many calls: the windows changed. */
  nudge?(): void;
}

/** What the Browser window needs of the page. It knows no chat. */
export interface MerroBrowserDeps {
  el: HTMLElement;
  api: Api;
  apiJSON: ApiJSON;
  toast?(text: string, isError?: boolean, ms?: number): unknown;
  isOpen?(): boolean;
  open(): void;
  /** Shows a document that the browser downloaded. */
  openDoc?(name: string, blob: Blob): void;
  /** Opens the window in a window of its own. The desktop app's windows have their own button. */
  popOut?: (() => void) | null;
  /** The owner showed the agent a site: the source as saved, and its setup. */
  onPlace(source: unknown, setup: unknown): void;
  /** Only pictures reach this page, never the remote screen. */
  noScreen: boolean;
  device: DeviceTabs | null;
  /** The owner says that a source works again, and its job goes on; false when it couldn't. */
  worksNow(source: { job: string; id: string; name: string }): Promise<boolean>;
  onDemonstrated(shown: unknown): void;
}

/** Tabs of the owner's own browser on this device, each call as the desktop app's bridge has it. */
export interface DeviceTabs {
  open: Bridged<"webOpen">;
  place?: Bridged<"webPlace">;
  go?: Bridged<"webGo">;
  close?: Bridged<"webClose">;
  record?: Bridged<"webRecord">;
  teach?: Bridged<"webTeach">;
  handOver?: Bridged<"webHandOver">;
  takeOver?: Bridged<"webTakeOver">;
  on?: Bridged<"onWeb">;
  /** Null from an app that offers no demonstrations. */
  demo: Bridged<"webDemo"> | null;
  deed?: Bridged<"webDeed">;
  demoStop?: Bridged<"webDemoStop">;
}

type Bridged<Name extends keyof DesktopBridge> = NonNullable<DesktopBridge[Name]>;

/** The interface object `MerroBrowser`. */
export interface BrowserWindow {
  attach(deps: MerroBrowserDeps): BrowserHandle;
}
