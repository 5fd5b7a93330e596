import { h } from "../../base";
import { newId, withKeys } from "../../frame";

/** The pieces that the chain's forms are made of. */
export interface FieldOptions {
  name: string;
  label: string;
  /** Makes the control a menu. */
  options?: readonly Choice[];
  /** Makes it a box of that many lines. */
  rows?: number;
  value?: string;
  placeholder?: string;
  /** The id of a list of suggestions. */
  list?: string;
  required?: boolean;
  hint?: string;
  /** Takes a whole row. */
  wide?: boolean;
}

export interface Choice {
  value: string;
  label: string;
}

export type Control = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

/** A box of two columns in a form. */
export function grid(form: HTMLElement): HTMLElement {
  const box = h("div", { class: "form-grid" });
  form.append(box);
  return box;
}

/** A control with its label over it and its help under it, added to the grid. */
export function field(grid: HTMLElement, options: FieldOptions): Control {
  const { name, label, value = "", hint = "", wide } = options;
  const control = controlFor(options);
  // A menu stays at its first choice when it has none of that value.
  if (!options.options || options.options.some((choice) => choice.value === value)) control.value = value;
  control.id = newId("field-");
  const help = h("p", { id: `${control.id}-hint`, class: "hint", text: hint });
  control.setAttribute("aria-describedby", help.id);
  grid.append(
    h(
      "div",
      { class: wide ? "form-field wide" : "form-field", "data-field": name },
      h("label", { for: control.id, text: label }),
      control,
      help,
    ),
  );
  return control;
}

function controlFor({ name, options, rows, placeholder, list, required }: FieldOptions): Control {
  const attributes = { name, class: "field", placeholder, "aria-required": required && "true", autocomplete: "off" };
  if (options) {
    const entries = options.map(({ value, label }) => h("option", { value, text: label }));
    return h("select", { name, class: "field" }, ...entries);
  }
  return rows ? h("textarea", { ...attributes, rows }) : h("input", { ...attributes, type: "text", list });
}

const boxOf = (control: Control) => control.closest<HTMLElement>(".form-field")!;

export const showField = (control: Control, isShown: boolean) => void (boxOf(control).hidden = !isShown);

export const setHint = (control: Control, text: string) =>
  void (boxOf(control).querySelector(".hint")!.textContent = text);

export function tick(box: HTMLElement, name: string, label: string, checked: boolean): HTMLInputElement {
  const control = h("input", { type: "checkbox", name, checked });
  box.append(h("label", { class: "tick wide" }, control, h("span", { text: label })));
  return control;
}

export const undoWithKeys = (): string => withKeys("Undo", "edit.undo");
