import { desktopBridge } from "../../base";
import type { MenuItem, MenuSlider } from "../../frame/types";
import type { Workspace } from "../types";
import type { SettingsStore } from "./settings";

interface Size {
  key: string;
  min: number;
  max: number;
}

/** The interface's text, in percent. The map's own lettering keeps its size. */
const TEXT = { key: "uiText", min: 85, max: 130 };
/** Everything on the screen. */
const SCALE = { key: "uiScale", min: 80, max: 150 };

function sizeIn(settings: SettingsStore, { key, min, max }: Size): number {
  const kept = settings.get<unknown>(key, 100);
  return typeof kept === "number" && kept >= min && kept <= max ? kept : 100;
}

const sliderOf = (settings: SettingsStore, size: Size, apply: () => void): MenuSlider => ({
  min: size.min,
  max: size.max,
  step: 5,
  get: () => sizeIn(settings, size),
  set(value) {
    settings.set(size.key, value);
    apply();
  },
  text: (value) => `${value}%`,
});

export function applyTextSize(settings: SettingsStore): void {
  const size = sizeIn(settings, TEXT);
  const { style } = document.documentElement;
  if (size === 100) style.removeProperty("--ui-text");
  else style.setProperty("--ui-text", String(size / 100));
}

export const textSizeSlider = ({ settings, manager }: Pick<Workspace, "settings" | "manager">): MenuSlider =>
  sliderOf(settings, TEXT, () => {
    applyTextSize(settings);
    manager.apply();
  });

/** Only the desktop app can zoom the page; a browser has its own zoom. */
export const canScale = (): boolean => !!desktopBridge()?.setUiScale;

export function applyScale(settings: SettingsStore): void {
  // The page then stays as large as it was.
  desktopBridge()
    ?.setUiScale?.(sizeIn(settings, SCALE) / 100)
    .catch(() => {});
}

/** It takes effect when it is let go: the slider itself grows with the page. */
export const uiScaleSlider = (settings: SettingsStore): MenuSlider => ({
  ...sliderOf(settings, SCALE, () => applyScale(settings)),
  onRelease: true,
});

/** The same in the View menu, where a browser's page says whose zoom serves instead. */
export const sizeItems = (ws: Pick<Workspace, "settings" | "manager">): MenuItem[] => [
  {
    label: "Text size",
    hint: "The size of the interface's text (the map's lettering keeps its size)",
    slider: textSizeSlider(ws),
  },
  canScale()
    ? {
        label: "UI scale",
        hint: "Everything on the screen larger or smaller: text, buttons, the logo and the windows",
        slider: uiScaleSlider(ws.settings),
      }
    : { command: "view.uiScaleBrowser" },
];
