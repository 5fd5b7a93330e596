import { startApp } from "./app";
import { makeBridge } from "./bridge/bridge";

export { HubClient } from "./agent/hub-client";
export { Documents } from "./documents";
export { Updater } from "./updater";
export { DeviceBrowser } from "./web";

/** The desktop app: its main process, and the object that its page gets of it. */
export const CorvaneDesktop = { start: startApp, bridge: makeBridge };
