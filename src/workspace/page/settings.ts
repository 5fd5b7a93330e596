import { forget, keep, kept } from "../../base";
import type { SettingsRow, SettingsSection, SettingsWindow } from "../../frame/types";

/** The page's settings: JSON values in this browser's own storage. Storage may be off or full; nothing here throws. */
export interface SettingsStore {
  get<T>(key: string, otherwise: T): T;
  /** False when the value couldn't be kept. */
  set(key: string, value: unknown): boolean;
  del(key: string): void;
}

/** The store, and what the settings window shows: as with commands, whoever carries a setting out adds its row. */
export interface Settings extends SettingsStore {
  section(section: Section): void;
  /** Adds to a group. The rows are asked for each time the window opens; what this copy lacks is false. */
  rows(section: string, group: string, rows: () => Rows): void;
  /** All of it as the window takes it. */
  sections(): SettingsSection[];
  /** The window itself, while it is open. */
  shown: SettingsWindow | null;
  /** A setting changed by another way than its row, which shows it now. */
  refresh(): void;
}

export interface Section extends Omit<SettingsSection, "groups"> {
  /** Lower stands higher up. */
  order: number;
  /** The groups' titles from the top; any other follows them. */
  groups: readonly string[];
}

type Rows = readonly (SettingsRow | null | undefined | false)[];

const PREFIX = "corvane.next.";

export function createSettings(): Settings {
  const sections: Section[] = [];
  const added: { section: string; group: string; rows: () => Rows }[] = [];

  function groupsOf({ id, groups }: Section): SettingsSection["groups"] {
    const own = added.filter(({ section }) => section === id);
    const titles = new Set([...groups, ...own.map(({ group }) => group)]);
    return [...titles].map((title) => ({
      title,
      rows: own.flatMap(({ group, rows }) => (group === title ? rows() : [])),
    }));
  }

  const settings: Settings = {
    get: (key, otherwise) => kept(PREFIX + key, otherwise),
    set: (key, value) => keep(PREFIX + key, value),
    del: (key) => void forget(PREFIX + key),
    section: (section) => void sections.push(section),
    rows: (section, group, rows) => void added.push({ section, group, rows }),
    sections: () =>
      sections.toSorted((one, other) => one.order - other.order).map((one) => ({ ...one, groups: groupsOf(one) })),
    shown: null,
    refresh: () => settings.shown?.refresh(),
  };
  return settings;
}
