import { fieldKind, toldKind } from "../secrets/fields";
import { isPinWord, isSureSecret } from "../secrets/words";
import type { SecretKind } from "../types";
import { nearOf, ownWords, typeOf } from "./describe";
import { attribute, look } from "./elements";

export type SecretFields = ReturnType<typeof createSecretFields>;

/** Tells which fields of a page hold secrets. */
export function createSecretFields() {
  const passwords = new WeakSet<Element>();
  /** The switch may also put a new field in the old one's place. */
  const names = new Set<string>();

  /** Remembers the passwords that the page shows as such: a switch may turn one into plain text. */
  function remember(root: ParentNode): void {
    for (const field of root.querySelectorAll("input[type=password i]")) {
      passwords.add(field);
      const name = attribute(field, "name") || attribute(field, "id");
      if (name) names.add(name);
    }
  }

  const isPassword = (field: Element): boolean =>
    typeOf(field) === "password" ||
    passwords.has(field) ||
    names.has(attribute(field, "name") || attribute(field, "id")) ||
    isDotted(field);

  /** The secret that a field holds by its own words or its label's. */
  function kindOf(field: Element, label = ""): SecretKind | "" {
    if (isPassword(field)) return "password";
    const words = `${ownWords(field)} ${label}`;
    const near = isPinWord(words) ? nearOf(field) : "";
    return fieldKind({ type: typeOf(field), autocomplete: attribute(field, "autocomplete"), words, near });
  }

  /** Secret beyond doubt: with such a field, somebody signs in or pays. */
  const isSure = (field: Element, label = ""): boolean =>
    isPassword(field) ||
    /^pa/.test(toldKind(typeOf(field), attribute(field, "autocomplete").toLowerCase())) ||
    isSureSecret(`${ownWords(field)} ${label}`);

  return { remember, kindOf, isSure };
}

/** Shown as dots by its style, or by a script that writes them. */
const isDotted = (field: Element): boolean =>
  /[•●⚫]/.test((field as HTMLInputElement).value ?? "") ||
  !/^(?:none)?$/.test(look(field)?.getPropertyValue("-webkit-text-security") ?? "");
