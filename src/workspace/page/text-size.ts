import type { MenuItem, MenuSlider } from "../../frame/types";
import type { Workspace } from "../types";
import type { SettingsStore } from "./settings";

const TEXT = { min: 85, max: 130, step: 5 };
const KEY = "uiText";

/** The interface's text in percent. The map's own lettering keeps its size. */
function textSize(settings: SettingsStore): number {
  const kept = settings.get<unknown>(KEY, 100);
  return typeof kept === "number" && kept >= TEXT.min && kept <= TEXT.max ? kept : 100;
}

export function applyTextSize(settings: SettingsStore): void {
  const size = textSize(settings);
  const { style } = document.documentElement;
  if (size === 100) style.removeProperty("--ui-text");
  else style.setProperty("--ui-text", String(size / 100));
}

export const textSizeSlider = ({ settings, manager }: Pick<Workspace, "settings" | "manager">): MenuSlider => ({
  ...TEXT,
  get: () => textSize(settings),
  set(value) {
    settings.set(KEY, value);
    applyTextSize(settings);
    manager.apply();
  },
  text: (value) => `${value}%`,
});

/** The same in the View menu. */
export const textSizeItem = (ws: Pick<Workspace, "settings" | "manager">): MenuItem => ({
  label: "Text size",
  hint: "The size of the interface's text (the map's lettering keeps its size)",
  slider: textSizeSlider(ws),
});
