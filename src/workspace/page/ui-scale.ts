import { desktopBridge } from "../../base";
import type { MenuItem, MenuSlider } from "../../frame/types";
import { percent } from "./percent";
import type { SettingsStore } from "./settings";

/** Everything on the screen. */
const SCALE = percent("uiScale", { min: 80, max: 150 });

/** Only the desktop app can zoom the page; a browser has its own zoom. */
export const canScale = (): boolean => !!desktopBridge()?.setUiScale;

export function applyScale(settings: SettingsStore): void {
  // The page then stays as large as it was.
  desktopBridge()
    ?.setUiScale?.(SCALE.of(settings) / 100)
    .catch(() => {});
}

/** It takes effect when it is let go: the slider itself grows with the page. */
export const uiScaleSlider = (settings: SettingsStore): MenuSlider => ({
  ...SCALE.slider(settings, () => applyScale(settings)),
  onRelease: true,
});

/** The same in the View menu, where a browser's page says whose zoom serves instead. */
export const uiScaleItem = (settings: SettingsStore): MenuItem =>
  canScale()
    ? {
        label: "UI scale",
        hint: "Everything on the screen larger or smaller: text, buttons, the logo and the windows",
        slider: uiScaleSlider(settings),
      }
    : { command: "view.uiScaleBrowser" };
