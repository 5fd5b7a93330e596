import { fieldKind, toldKind } from "../secrets/fields";
import { isPinWord, isSearch, isSureSecret } from "../secrets/words";
import type { SecretKind } from "../types";
import { isField, nearOf, ownWords, typeOf } from "./describe";
import { attribute, look, rendered } from "./elements";

export interface SecretFields {
  /** Remembers the passwords that the page shows as such: a switch may turn one into plain text. */
  remember(root: ParentNode): void;
  kindOf(field: Element): SecretKind | "";
  /** Secret beyond doubt, also in a form that searches. */
  isSure(field: Element): boolean;
}

/** Tells which fields of a page hold secrets. */
export function createSecretFields(): SecretFields {
  const passwords = new WeakSet<Element>();
  /** The switch may also put a new field in the old one's place. */
  const names = new Set<string>();
  /** What the heading of a group says of its fields, while the page stands still: looking it up for each takes long. */
  const above = new Map<Element, SecretKind | "">();

  function remember(root: ParentNode): void {
    above.clear();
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
    isDotted(field) ||
    isOneOfBoxes(field);

  function kindOf(field: Element): SecretKind | "" {
    if (isPassword(field)) return "password";
    const words = ownWords(field);
    const near = isPinWord(words) ? nearOf(field) : "";
    return (
      fieldKind({ type: typeOf(field), autocomplete: attribute(field, "autocomplete"), words, near }) || headed(field)
    );
  }

  function headed(field: Element): SecretKind | "" {
    const group = field.closest("fieldset, [role=group], form");
    if (group && !above.has(group)) above.set(group, kindAbove(group));
    return (group && above.get(group)) || "";
  }

  const isSure = (field: Element): boolean =>
    isPassword(field) ||
    /^pa/.test(toldKind(typeOf(field), attribute(field, "autocomplete").toLowerCase())) ||
    isSureSecret(ownWords(field));

  return { remember, kindOf, isSure };
}

/** Shown as dots by its style, or by a script that writes them. */
const isDotted = (field: Element): boolean =>
  /[•●⚫]/.test((field as HTMLInputElement).value ?? "") ||
  !/^(?:none)?$/.test(look(field)?.getPropertyValue("-webkit-text-security") ?? "");

const LEAST_BOXES = 4;
/** A box for one sign, or a list of the ten digits. */
function isOneSign(field: Element): boolean {
  if (!field.matches("select")) return field.matches("input[maxlength='1'], input[size='1']");
  const choices = [...(field as HTMLSelectElement).options].filter(({ text }) => /^\s*\d\s*$/.test(text));
  return choices.length === 10;
}

/** A code's signs have a box each. */
function isOneOfBoxes(field: Element): boolean {
  if (!isOneSign(field) || !isField(field)) return false;
  const besides = (around: Element | null) => [...(around?.querySelectorAll("input, select") ?? [])].filter(isOneSign);
  let around = field.parentElement;
  for (let i = 0; i < 2 && around && besides(around).length < LEAST_BOXES; i++) around = around.parentElement;
  return besides(around).length >= LEAST_BOXES;
}

/** What the heading of a group of fields says of each: "Date of birth" stands above three lists. */
function kindAbove(group: Element): SecretKind | "" {
  const heading = group.querySelector("legend, h1, h2, h3, h4");
  const words = heading ? rendered(heading).slice(0, 200) : "";
  if (!words || isSearch(words) || isPinWord(words)) return "";
  const kind = fieldKind({ words });
  return kind === "password" || kind === "personal" ? kind : "";
}
