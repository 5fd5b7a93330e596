import { type Child, h } from "../../../../base";
import { icon } from "../../../../frame";

/** The pieces of the card's methods. Each is made afresh whenever the card is drawn. */

export type Option<T extends string> = readonly [value: T, words: string];

export function select<T extends string>(
  id: string,
  label: string,
  options: readonly Option<T>[],
  value: T,
  onChange: (value: T) => void,
): { element: HTMLElement; menu: HTMLSelectElement } {
  const menu = dropDown(id, options, value, onChange);
  return { element: h("div", { class: "sheet-menu" }, h("label", { for: id, text: label }), menu), menu };
}

function dropDown<T extends string>(
  id: string,
  options: readonly Option<T>[],
  value: T,
  onChange: (value: T) => void,
): HTMLSelectElement {
  const choices = options.map(([value, text]) => h("option", { value, text }));
  const menu = h("select", { id, class: "field" }, ...choices);
  menu.value = value;
  menu.addEventListener("change", () => onChange(menu.value as T));
  return menu;
}

/** A one-line field for a number. `name` is for those who can't see the words around it. */
export function field(
  id: string,
  value: string,
  onInput: (text: string) => void,
  { name, wide = 4, placeholder }: { name: string; wide?: number; placeholder?: string },
): HTMLInputElement {
  const input = h("input", {
    id,
    class: "field sheet-number",
    type: "text",
    inputmode: "decimal",
    autocomplete: "off",
    "aria-label": name,
    placeholder,
    // With room for its padding, or the last digit is cut off.
    style: `width: calc(${wide + 1}ch + 2 * var(--sp-3))`,
  });
  input.value = value;
  input.addEventListener("input", () => onInput(input.value));
  return input;
}

export function unitSelect(
  id: string,
  units: readonly string[],
  value: string,
  onChange: (unit: string) => void,
  name: string,
): HTMLSelectElement {
  const menu = dropDown(
    id,
    units.map((unit) => [unit, unit] as const),
    value,
    onChange,
  );
  menu.setAttribute("aria-label", name);
  menu.classList.add("sheet-unit");
  return menu;
}

export const button = (text: string, run: () => void, style: "" | "primary" = ""): HTMLElement =>
  h("button", { type: "button", class: `btn small ${style}`.trim(), text, onclick: run });

export const iconBtn = (label: string, picture: Parameters<typeof icon>[0], run: () => void): HTMLElement =>
  h("button", { type: "button", class: "icon-btn", "aria-label": label, title: label, onclick: run }, icon(picture));

export const note = (text: string): HTMLElement => h("p", { class: "hint", text });

/** Words with fields between them. */
export const line = (...parts: Child[]): HTMLElement => h("div", { class: "sheet-line" }, ...parts);

export const row = (...buttons: Child[]): HTMLElement => h("div", { class: "sheet-buttons" }, ...buttons);
