import { h } from "../../base";

/** A control of a panel's form under its label. */
export const field = (label: string, control: HTMLElement) =>
  h("label", { class: "dm-field" }, h("span", { text: label }), control);

export function choice(
  name: string,
  value: string,
  options: readonly (readonly [value: string, text: string])[],
): HTMLSelectElement {
  const select = h(
    "select",
    { class: "field", name },
    ...options.map(([id, text]) => h("option", { value: id, text })),
  );
  select.value = value;
  return select;
}
