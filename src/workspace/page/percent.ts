import type { MenuSlider } from "../../frame/types";
import type { SettingsStore } from "./settings";

/** A size in percent that a slider sets: 100 until somebody does. */
export const percent = (key: string, { min, max }: { min: number; max: number }) => ({
  of(settings: SettingsStore): number {
    const kept = settings.get<unknown>(key, 100);
    return typeof kept === "number" && kept >= min && kept <= max ? kept : 100;
  },
  slider(settings: SettingsStore, apply: () => void): MenuSlider {
    const set = (value: number) => {
      settings.set(key, value);
      apply();
    };
    return { min, max, step: 5, get: () => this.of(settings), set, text: (value) => `${value}%` };
  },
});
