import type { MenuSlider } from "../../frame/types";
import type { Workspace } from "../context";
import type { SettingsStore } from "./settings";

const TEXT = { min: 85, max: 130, step: 5 };
const KEY = "uiText";

/** The interface's text in percent. The map's own lettering keeps its size. */
export function textSize(store: SettingsStore): number {
  const kept = store.get<unknown>(KEY, 100);
  return typeof kept === "number" && kept >= TEXT.min && kept <= TEXT.max ? kept : 100;
}

export function applyTextSize(store: SettingsStore): void {
  const size = textSize(store);
  const { style } = document.documentElement;
  if (size === 100) style.removeProperty("--ui-text");
  else style.setProperty("--ui-text", String(size / 100));
}

export const textSizeSlider = ({ store, windows }: Workspace): MenuSlider => ({
  ...TEXT,
  get: () => textSize(store),
  set(value) {
    store.set(KEY, value);
    applyTextSize(store);
    windows.apply();
  },
  text: (value) => `${value}%`,
});
