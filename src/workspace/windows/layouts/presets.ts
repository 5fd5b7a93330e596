import { isRecord } from "../../../base";
import type { LayoutSnapshot } from "../../../frame/types";
import type { SettingsStore } from "../../page/settings";
import { BUILT_IN, type BuiltIn } from "./built-in";

/** A layout that the user saved. */
export interface LayoutPreset {
  name: string;
  layout: Partial<LayoutSnapshot>;
  /** The day, YYYY-MM-DD. */
  saved?: string;
}

/** The layout that Corvane opens with; null leaves the windows as they were. */
export type StartChoice = { builtIn: string } | { name: string } | null;

export type Preset = BuiltIn | LayoutPreset;

export const NAME_LENGTH = 60;

export const isSameName = (one: string, other: string): boolean =>
  one.trim().toLowerCase() === other.trim().toLowerCase();

export const isBuiltInName = (name: string): boolean => BUILT_IN.some((preset) => isSameName(preset.name, name));

export const choiceOf = (preset: Preset): StartChoice =>
  "key" in preset ? { builtIn: preset.key } : { name: preset.name };

/** The user's layouts and the choice to start with, in the settings. Read afresh each time: other tabs change them. */
export function createPresets(settings: Pick<SettingsStore, "get" | "set">) {
  const mine = (): LayoutPreset[] => {
    const kept = settings.get<unknown>("layoutPresets", []);
    if (!Array.isArray(kept)) return [];
    return kept.filter((one) => typeof one?.name === "string" && one.name.trim() && isRecord(one.layout));
  };
  const keepMine = (presets: readonly LayoutPreset[]): boolean => settings.set("layoutPresets", presets);
  const startWith = (choice: StartChoice) => void settings.set("layoutStartup", choice);

  function starts(preset: Preset): boolean {
    const kept = settings.get<unknown>("layoutStartup", null);
    const choice = isRecord(kept) ? (kept as { builtIn?: unknown; name?: unknown }) : {};
    return "key" in preset ? choice.builtIn === preset.key : choice.name === preset.name;
  }

  return {
    mine,
    keepMine,
    startWith,
    starts,
    all: (): Preset[] => [...BUILT_IN, ...mine()],
    rename(preset: LayoutPreset, name: string): void {
      const isStart = starts(preset);
      keepMine(mine().map((one) => (one.name === preset.name ? { ...one, name } : one)));
      if (isStart) startWith({ name });
    },
    remove(preset: LayoutPreset): void {
      if (starts(preset)) startWith(null);
      keepMine(mine().filter((one) => one.name !== preset.name));
    },
  };
}

export type Presets = ReturnType<typeof createPresets>;
