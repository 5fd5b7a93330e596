/** The page's settings: JSON values in this browser's own storage. Storage may be off or full; nothing here throws. */
export interface SettingsStore {
  get<T>(key: string, otherwise: T): T;
  /** False when the value couldn't be kept. */
  set(key: string, value: unknown): boolean;
  del(key: string): void;
}

const PREFIX = "corvane.next.";

export const settingsStore: SettingsStore = {
  get<T>(key: string, otherwise: T): T {
    try {
      const text = localStorage.getItem(PREFIX + key);
      return text === null ? otherwise : (JSON.parse(text) as T);
    } catch {
      return otherwise;
    }
  },
  set(key, value) {
    try {
      localStorage.setItem(PREFIX + key, JSON.stringify(value));
      return true;
    } catch {
      return false;
    }
  },
  del(key) {
    try {
      localStorage.removeItem(PREFIX + key);
    } catch {
      // What can't be written can't be kept either.
    }
  },
};
