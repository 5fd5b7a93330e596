import { h } from "../../base";
import { newId } from "../../frame";

export interface Chip {
  value: string;
  text: string;
  title: string;
  /** Colours it like the words that name such a thing. */
  kind?: string;
}

/** One of a few, each in sight. */
export function chips(label: string, choices: readonly Chip[], chosen: string, choose: (value: string) => void) {
  const name = newId("ann-");
  const all = choices.map(({ value, text, title, kind }) => {
    const radio = h("input", { type: "radio", name, value, onchange: () => choose(value) });
    radio.checked = value === chosen;
    return h("label", { class: "ann-chip", "data-kind": kind, title }, radio, h("span", { text }));
  });
  return h(
    "div",
    { class: "ann-field", role: "radiogroup", "aria-labelledby": `${name}l` },
    h("span", { class: "ann-label", id: `${name}l`, text: label }),
    h("div", { class: "ann-chips" }, ...all),
  );
}
