import { h } from "../../base";

export interface MenuSlider {
  min: number;
  max: number;
  step: number;
  get(): number;
  set(value: number): void;
  /** A value in words: "110%". */
  text(value: number): string;
  /** Set only when the pointer lets go. */
  onRelease?: boolean;
}

export interface SliderRow {
  el: HTMLElement;
  focus(): void;
  /** True when the slider used the key. */
  key(event: KeyboardEvent): boolean;
}

/** A range in a menu. It changes in place and the menu stays open; `onMove` hears of every movement. */
export function sliderRow(label: string, slider: MenuSlider, onMove: (row: SliderRow) => void): SliderRow {
  const { min, max, step, onRelease } = slider;
  const range = h("input", { type: "range", min, max, step, tabindex: -1, "aria-label": label });
  const words = h("span", { class: "mb-value", "aria-hidden": "true" });
  const name = h("span", { class: "mb-label", text: label });
  const el = h("div", { class: "mb-item mb-slider", role: "menuitem" }, name, range, words);
  // After Esc the pointer is still down, and its release must not count.
  let cancelled = false;

  const row: SliderRow = {
    el,
    focus: () => range.focus({ preventScroll: true }),
    key(event) {
      if (event.key === "Escape") {
        if (!onRelease || Number(range.value) === slider.get()) return false;
        cancelled = true;
        show(slider.get());
        return true;
      }
      cancelled = false;
      const steps: Record<string, number> = {
        ArrowLeft: slider.get() - step,
        ArrowRight: slider.get() + step,
        Home: min,
        End: max,
      };
      const value = steps[event.key];
      if (value === undefined) return false;
      put(value);
      return true;
    },
  };

  const exact = (value: number) =>
    Math.min(max, Math.max(min, Number((Math.round(value / step) * step).toPrecision(12))));

  function show(value: number): void {
    if (Number(range.value) !== value) range.value = String(value);
    words.textContent = slider.text(value);
    range.setAttribute("aria-valuetext", slider.text(value));
  }

  function put(value: number): void {
    slider.set(exact(value));
    show(slider.get());
    onMove(row);
  }

  range.addEventListener("input", () => {
    if (cancelled) show(slider.get());
    else if (onRelease) {
      show(exact(Number(range.value)));
      onMove(row);
    } else put(Number(range.value));
  });
  range.addEventListener("change", () => {
    if (cancelled) show(slider.get());
    else if (onRelease) put(Number(range.value));
  });
  range.addEventListener("pointerdown", () => {
    cancelled = false;
  });
  range.addEventListener("pointerup", () => {
    setTimeout(() => {
      cancelled = false; // the change that belongs to this release has come by now
    });
  });
  show(slider.get());
  return row;
}
