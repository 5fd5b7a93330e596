import { h } from "../../base";
import { newId } from "../../frame";

export interface Chip {
  value: string;
  text: string;
  title: string;
  /** Colours it like the words that name such a thing. */
  kind?: string;
}

export interface Chips {
  el: HTMLElement;
  set(value: string): void;
}

/** One of a few, each in sight. */
export function chips(label: string, choices: readonly Chip[], chosen: string, choose: (value: string) => void): Chips {
  const name = newId("ann-");
  const radios = choices.map(({ value }) => h("input", { type: "radio", name, value, onchange: () => choose(value) }));
  const all = choices.map(({ text, title, kind }, place) =>
    h("label", { class: "ann-chip", "data-kind": kind, title }, radios[place], h("span", { text })),
  );
  const set = (value: string) => {
    for (const radio of radios) radio.checked = radio.value === value;
  };
  set(chosen);
  const el = h(
    "div",
    { class: "ann-field", role: "radiogroup", "aria-labelledby": `${name}l` },
    h("span", { class: "ann-label", id: `${name}l`, text: label }),
    h("div", { class: "ann-chips" }, ...all),
  );
  return { el, set };
}
