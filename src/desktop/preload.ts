import { contextBridge, ipcRenderer } from "electron";
import { makeBridge } from "./bridge/bridge";

// Runs in the page's window before the page, in a world of its own: the page gets this object and nothing behind it.
contextBridge.exposeInMainWorld("CorvaneDesktop", makeBridge(ipcRenderer, process.platform));
