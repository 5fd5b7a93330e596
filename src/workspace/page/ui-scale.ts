import { desktopBridge } from "../../base";
import type { MenuItem, MenuSlider } from "../../frame/types";
import type { SettingsStore } from "./settings";

const SCALE = { min: 80, max: 150, step: 5 };
const KEY = "uiScale";

/** Only the desktop app can zoom the page; a browser has its own zoom. */
export const canScale = (): boolean => !!desktopBridge()?.setUiScale;

/** Everything on the screen, in percent. */
function uiScale(settings: SettingsStore): number {
  const kept = settings.get<unknown>(KEY, 100);
  return typeof kept === "number" && kept >= SCALE.min && kept <= SCALE.max ? kept : 100;
}

export function applyScale(settings: SettingsStore): void {
  // The page then stays as large as it was.
  desktopBridge()
    ?.setUiScale?.(uiScale(settings) / 100)
    .catch(() => {});
}

/** It takes effect when it is let go: the slider itself grows with the page. */
export const uiScaleSlider = (settings: SettingsStore): MenuSlider => ({
  ...SCALE,
  onRelease: true,
  get: () => uiScale(settings),
  set(value) {
    settings.set(KEY, value);
    applyScale(settings);
  },
  text: (value) => `${value}%`,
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
