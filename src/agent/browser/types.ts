import type { DesktopBridge } from "../../base/types";
import type { Api, ApiJSON } from "../../store/types";

/** The interface object `MerroBrowser`. */
export interface BrowserWindow {
  attach(deps: MerroBrowserDeps): BrowserHandle;
}

/** What the console uses of the Browser window. */
export interface BrowserHandle {
  /** Asks for the agent's browsers now. */
  look(): void;
  /** Looks once, shortly after the last of many calls: the windows changed. */
  nudge(): void;
  /** Brings a browser on the agent's server to the front. */
  show(id: string): void;
  /** This browser was opened for a source that a job can't reach. */
  forSource(id: string, source: UnreachedSource): void;
  /** A tab of the owner's own browser: its id, or empty. In the desktop app alone. */
  openDevice: ((url: string, purpose?: Purpose) => Promise<string>) | null;
  /** A tab for a demonstration. Where the desktop app offers them. */
  showMerro: ((url: string, source: ShownSource) => Promise<string>) | null;
  readonly sessions: readonly BrowserSession[];
  readonly current: string;
  readonly devices: readonly OwnTab[];
  /** The browser whose picture streams, and the one whose screen is connected; empty for none. */
  readonly live: string;
  readonly screen: string;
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
  onPlace?(source: unknown, setup: unknown): void;
  /** Only pictures reach this page, never the remote screen. */
  noScreen: boolean;
  device: DeviceTabs | null;
  /** The owner says that a source works again, and its job goes on; false when it couldn't. */
  worksNow?(source: UnreachedSource): Promise<boolean>;
  onDemonstrated?(shown: unknown): void;
}

/** A source that a job can't reach. */
export interface UnreachedSource {
  job: string;
  id: string;
  name: string;
}

/** A site that the owner is to show the agent, as the agent asked for it. It travels untouched. */
export type Setup = object;

/** What one of the owner's own tabs was opened for. */
export interface Purpose {
  name?: string;
  source?: UnreachedSource | null;
  setup?: Setup | null;
  registry?: string;
  link?: string;
  record?: boolean;
}

/** The source that a demonstration is for. */
export interface ShownSource {
  registry: string;
  name: string;
  kind: string;
  kind_name: string;
}

/** One of the agent's browsers on its server, as the server tells it. */
export interface BrowserSession {
  id: string;
  /** "working", "yours", "needs_you" or "queued"; anything else is a finished browser. */
  state: string;
  /** The owner drives it, and the agent waits. */
  yours?: boolean;
  /** The owner opened it on the server. */
  owner?: boolean;
  title?: string;
  registry?: string;
  registry_id?: string;
  site?: string;
  say?: string;
  note?: string;
  goal?: string;
  url?: string;
  setup?: Setup | null;
  /** Where the agent acted last, in the page's own pixels. */
  pointer?: { x: number; y: number; kind?: string } | null;
  select?: DropDown | null;
  downloads?: string[];
  /** How many downloads weren't kept. */
  skipped?: number;
  /** "screen" where it has a remote screen. */
  view?: string;
  frame_at?: number;
  copied_at?: number;
}

/** A list that stands open on the page, in the page's own pixels. */
export interface DropDown {
  /** A new value is a new list. */
  at: unknown;
  x: number;
  y: number;
  w: number;
  options: { text?: string; group?: string; disabled?: boolean }[];
  selected: number;
}

/** One of the owner's own tabs, as the desktop app tells it. */
export interface DeviceTab {
  id: string;
  url: string;
  title?: string;
  loading?: boolean;
  site?: string;
  canBack?: boolean;
  canForward?: boolean;
  recording: boolean;
  steps: number;
  /** It keeps no more steps. */
  full?: boolean;
  failed?: unknown;
  status?: number;
  /** The plain addresses of the pages it went through. */
  trail: string[];
  /** The agent's browser whose page it took over, or empty. */
  link: string;
  demo?: { kind: string; file?: { name: string; pages: number | null } | null } | null;
}

/** The same with what the page opened it for. */
export interface OwnTab extends DeviceTab {
  name: string;
  source: UnreachedSource | null;
  setup: Setup | null;
  registry: string;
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
