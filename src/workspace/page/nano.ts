import { desktopBridge } from "../../base";
import type { SettingsStore } from "./settings";

const KEY = "nano";

export const isNano = (): boolean => document.body.classList.contains("nano");

/** Thin margins and small controls. The desktop app's own buttons follow the thinner bar. */
export function setNano(settings: SettingsStore, on: boolean): void {
  document.body.classList.toggle("nano", on);
  settings.set(KEY, on);
  desktopBridge()
    ?.setNano?.(on)
    .catch(() => {});
}
