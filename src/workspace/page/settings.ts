import { forget, keep, kept } from "../../base";

/** The page's settings: JSON values in this browser's own storage. Storage may be off or full; nothing here throws. */
export interface SettingsStore {
  get<T>(key: string, otherwise: T): T;
  /** False when the value couldn't be kept. */
  set(key: string, value: unknown): boolean;
  del(key: string): void;
}

const PREFIX = "corvane.next.";

export const settingsStore: SettingsStore = {
  get: (key, otherwise) => kept(PREFIX + key, otherwise),
  set: (key, value) => keep(PREFIX + key, value),
  del: (key) => void forget(PREFIX + key),
};
