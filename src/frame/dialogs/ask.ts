import { h } from "../../base";
import { type DialogAction, type DialogHandle, open } from "./dialog";
import { isLong } from "./typed-work";

export interface Check {
  label?: string;
  /** Written back when the user confirms. */
  checked?: boolean;
}

export interface PromptOptions {
  title?: string;
  /** The words over the box. */
  label?: string;
  value?: string;
  ok?: string;
  maxLength?: number;
  placeholder?: string;
  hint?: string;
  check?: Check;
  checks?: Check[];
  /** Take an empty box as an answer. */
  allowEmpty?: boolean;
}

export interface Choice<T = unknown> {
  label: string;
  value: T;
  primary?: boolean;
}

/** One line of text, trimmed; null when the user thinks better of it. */
export function prompt(options: PromptOptions): Promise<string | null> {
  const { title, label, value, ok = "OK", maxLength, placeholder, hint, allowEmpty = false } = options;
  const checks = (Array.isArray(options.checks) ? options.checks : [options.check]).filter((check) => check?.label);
  const input = h("input", {
    type: "text",
    class: "field",
    required: !allowEmpty,
    maxlength: maxLength || 120,
    placeholder: placeholder || null,
    autocomplete: "off", // an access token is asked for here too, and must not be offered again in a list
  });
  input.value = value ?? "";
  const boxes = checks.map((check) => h("input", { type: "checkbox", checked: !!check?.checked }));
  let answer: string | null = null;

  const accept = (): boolean => {
    const text = input.value.trim();
    if (!text && !allowEmpty) return false;
    answer = text;
    checks.forEach((check, place) => {
      check!.checked = boxes[place]!.checked;
    });
    return true;
  };
  const confirm = (): boolean => {
    if (accept()) return true;
    input.focus();
    return false;
  };
  const submit = (event: Event): void => {
    event.preventDefault();
    if (accept()) dialog.close();
  };

  let dialog: DialogHandle;
  return new Promise((resolve) => {
    const form = h(
      "form",
      { class: "ask", novalidate: true, "data-work": "line", onsubmit: submit },
      h("label", { class: "ask-label" }, label, input),
      hint && h("p", { class: "hint", text: hint }),
      ...checks.map((check, place) => h("label", { class: "tick" }, boxes[place], " ", check!.label)),
    );
    input.addEventListener("input", () => {
      form.dataset.work = isLong(input.value) ? "" : "line";
    });
    const actions = [{ label: "Cancel" }, { label: ok, primary: true, run: confirm }];
    dialog = open({ title, body: form, actions, onClose: () => resolve(answer) });
  });
}

/** One of a few buttons: its value, or null. */
export function choose<T>(options: {
  title?: string;
  body?: string | Node;
  choices: readonly Choice<T>[];
  comesByItself?: boolean;
  waitsForChoice?: boolean;
}): Promise<T | null> {
  const { title, body, choices, comesByItself, waitsForChoice } = options;
  return new Promise((resolve) => {
    let answer: T | null = null;
    const actions = choices.map(
      ({ label, value, primary }): DialogAction => ({
        label,
        primary,
        id: value ? String(value) : undefined,
        run: () => void (answer = value),
      }),
    );
    open({ title, body, actions, comesByItself, waitsForChoice, onClose: () => resolve(answer) });
  });
}
