import { IDBFactory, IDBKeyRange } from "fake-indexeddb";
import { vi } from "vitest";
import type { LocalApi } from "./local";

/** A store opened as a page opens it, for tests: every call goes the page's own way. */
export interface Opened {
  store: typeof LocalApi;
  /** Another page on the same files. */
  again(): Promise<typeof LocalApi>;
  close(): Promise<void>;
}

export async function openPageStore(): Promise<Opened> {
  vi.stubGlobal("indexedDB", new IDBFactory());
  vi.stubGlobal("IDBKeyRange", IDBKeyRange);
  vi.stubGlobal("CORVANE_BUILD", { offline: true });
  return { store: await newPage(), again: newPage, close: async () => void vi.unstubAllGlobals() };
}

/** Each page has the store's modules to itself, as each tab does. */
export async function newPage(): Promise<typeof LocalApi> {
  vi.resetModules();
  const { LocalApi } = await import("./local");
  await LocalApi.init();
  return LocalApi;
}
