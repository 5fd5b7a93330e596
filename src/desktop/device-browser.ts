import type * as Electron from "electron";
import type { DemoOptions, Refusal, ShellAnswer, ShellRequest, WebRect } from "../base/types";

/** What the owner's own browser on the device needs of the app. */
export interface DeviceBrowserDeps extends Pick<typeof Electron, "WebContentsView" | "session" | "dialog" | "Menu"> {
  platform: string;
  /** Only in a copy that isn't packaged. */
  devTools: boolean;
  /** "web": the Browser window's own window while it has one. */
  hostOf(where: string): Electron.BrowserWindow | null;
  /** An agent link is open. */
  ready(): boolean;
  /** Tells the page of a tab; nobody hears it when the page is gone. */
  send(state: Record<string, unknown>): void;
  /** One request to the agent's server, on the routes that are the app's own. */
  request(request: ShellRequest): Promise<ShellAnswer>;
}

export interface DeviceBrowserInstance {
  open(address: string, options: { link: string; record: boolean }): Promise<{ id?: string } & Refusal>;
  place(tab: string, where: string, rect: WebRect | null, focus: boolean): boolean;
  go(tab: string, action: string, address: string): boolean;
  close(tab: string): boolean;
  closeAll(): void;
  setRecording(tab: string, on: boolean): boolean;
  teach(tab: string, source: string): Promise<unknown>;
  handOver(tab: string, browser: string): Promise<unknown>;
  takeOver(browser: string, options: { record: boolean }): Promise<unknown>;
  demo(tab: string, options: DemoOptions): Promise<unknown>;
  stopDemo(tab: string): boolean;
  deed(tab: string): Promise<unknown>;
  leave(): Promise<void>;
}

/** To come. */
export const DeviceBrowser = {
  create(_: DeviceBrowserDeps): DeviceBrowserInstance {
    const none = async () => ({ error: "none", say: "The browser on this computer is still to come." });
    const no = () => false;
    return {
      open: none,
      ...{ place: no, go: no, close: no, setRecording: no, stopDemo: no },
      ...{ teach: none, handOver: none, takeOver: none, demo: none, deed: none },
      closeAll() {},
      leave: async () => {},
    };
  },
};
