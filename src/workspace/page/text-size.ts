import type { MenuItem, MenuSlider } from "../../frame/types";
import type { Workspace } from "../types";
import { percent } from "./percent";
import type { SettingsStore } from "./settings";

/** The interface's text. The map's own lettering keeps its size. */
const TEXT = percent("uiText", { min: 85, max: 130 });

export function applyTextSize(settings: SettingsStore): void {
  const size = TEXT.of(settings);
  const { style } = document.documentElement;
  if (size === 100) style.removeProperty("--ui-text");
  else style.setProperty("--ui-text", String(size / 100));
}

export const textSizeSlider = ({ settings, manager }: Pick<Workspace, "settings" | "manager">): MenuSlider =>
  TEXT.slider(settings, () => {
    applyTextSize(settings);
    manager.apply();
  });

/** The same in the View menu. */
export const textSizeItem = (ws: Pick<Workspace, "settings" | "manager">): MenuItem => ({
  label: "Text size",
  hint: "The size of the interface's text (the map's lettering keeps its size)",
  slider: textSizeSlider(ws),
});
