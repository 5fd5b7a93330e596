/*
 * Builds labelled form controls as detached elements, which the caller places and reads. Single
 * controls go through `field`, rows of them through `boxes`; `deedBoxes` combines the latter with
 * `textBox` and hands back a reader beside its element.
 */
import { type Attributes, type Child, h } from "../../base";

/** A control under its words, with what helps to fill it in below. */
export function field(label: string, control: HTMLElement, hint?: string, cls = ""): HTMLElement {
  // The label wraps its control, so a click on the words focuses it with no id to keep unique.
  return h(
    "div",
    { class: `src-field ${cls}`.trim() },
    h("label", {}, h("span", { class: "src-label", text: label }), control),
    hint && h("p", { class: "hint", text: hint }),
  );
}

/** Several boxes in a row that answer one question. */
export function boxes(label: string, inside: readonly Child[], hint?: string, cls = ""): HTMLElement {
  // A label element names one control only, so the row is a named group and each box inside needs
  // its own name.
  return h(
    "div",
    { class: `src-field ${cls}`.trim(), role: "group", "aria-label": label },
    h("span", { class: "src-label", text: label }),
    h("div", { class: "src-boxes" }, ...inside),
    hint && h("p", { class: "hint", text: hint }),
  );
}

/**
 * `attributes` comes last and wins: a `class` given there replaces "field". `max` limits typing,
 * not a value set by code.
 */
export const textBox = (max: number, attributes: Attributes = {}): HTMLInputElement =>
  h("input", { type: "text", class: "field", maxlength: max, autocomplete: "off", spellcheck: "false", ...attributes });

export function textArea(rows: number, max: number, text = "", placeholder = ""): HTMLTextAreaElement {
  return h("textarea", { class: "field", rows, maxlength: max, placeholder, text });
}

/**
 * Whole-number keys come first, in ascending order, whatever order they were written in. If
 * `chosen` matches no key, the browser shows the first option.
 */
export function choiceOf(choices: Readonly<Record<string, string>>, chosen: string): HTMLSelectElement {
  const options = Object.entries(choices).map(([value, text]) =>
    h("option", { value, text, selected: value === chosen }),
  );
  return h("select", { class: "field" }, ...options);
}

/** A deed by its book and page, or by its number. */
export function deedBoxes(label: string, deed: { book?: string; page?: string; instrument?: string } = {}) {
  const book = textBox(40, { value: deed.book, placeholder: "Book", "aria-label": "Book" });
  const page = textBox(40, { value: deed.page, placeholder: "Page", "aria-label": "Page" });
  const instrument = textBox(40, {
    value: deed.instrument,
    placeholder: "or document number",
    "aria-label": "Document number",
  });
  return {
    element: boxes(label, [book, page, instrument], "", "wide"),
    // Reads the boxes at each call, untrimmed; an empty box gives "".
    read: () => ({ book: book.value, page: page.value, instrument: instrument.value }),
  };
}
