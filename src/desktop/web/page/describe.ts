import { isPinWord } from "../secrets/words";
import { pictured } from "./costs";
import { attribute, rendered, roleOf } from "./elements";
import { collapsed } from "./press";
import { wordsIn } from "./words-in";

const MOST = 200;
const TEXT_TYPES = new Set("text search email number tel url date datetime-local month week time password".split(" "));
const TYPE_ROLES: Record<string, string> = {
  button: "button",
  submit: "button",
  reset: "button",
  image: "button",
  checkbox: "checkbox",
  radio: "radio",
  range: "slider",
};
const TAG_ROLES: Record<string, string> = {
  a: "link",
  button: "button",
  select: "combobox",
  textarea: "textbox",
  option: "option",
  form: "form",
  summary: "button",
  img: "img",
  label: "label",
  td: "cell",
  th: "columnheader",
  li: "listitem",
};

const clean = (text: unknown): string => collapsed(String(text ?? "")).slice(0, MOST);

export const typeOf = (element: Element): string =>
  element.localName === "input" ? (element as HTMLInputElement).type.toLowerCase() : "";

/** The user writes or chooses something in it. */
export function isField(element: Element): boolean {
  const { localName } = element;
  if (localName === "textarea" || localName === "select" || (element as HTMLElement).isContentEditable) return true;
  return localName === "input" && TEXT_TYPES.has(typeOf(element));
}

/** A list to choose from that a script made. */
export const isMadeList = (element: Element): boolean =>
  element.matches("[role=combobox i], [aria-haspopup=listbox i]") &&
  !isField(element) &&
  !element.querySelector("input, select, textarea");

export const isList = (element: Element): boolean => element.localName === "select" || isMadeList(element);

/** An element as the agent can find it again, and as a person would name it. */
export function describe(element: Element): Record<string, string> {
  const type = typeOf(element);
  return {
    role: roleOf(element) || (type ? (TYPE_ROLES[type] ?? "textbox") : (TAG_ROLES[element.localName] ?? "")),
    name: nameOf(element),
    text: textOf(element),
    css: pathOf(element),
    tag: element.localName,
    type,
    id: attribute(element, "id"),
    field: attribute(element, "name"),
    autocomplete: attribute(element, "autocomplete"),
    label: labelOf(element),
    near: isField(element) && isPinWord(ownWords(element)) ? nearOf(element) : "",
  };
}

const isForm = (element: Element): boolean => element.localName === "form";

/** A form's text is all that the page says in it, a name or a refused password too. */
const textOf = (element: Element): string => (isField(element) || isForm(element) ? "" : clean(rendered(element)));

function nameOf(element: Element): string {
  const said = ["aria-label", "", "placeholder", "title", "alt"].map((name) =>
    name ? clean(attribute(element, name)) : labelOf(element),
  );
  const isButton = /^(?:submit|button|reset)$/.test(typeOf(element));
  const own = isButton ? clean((element as HTMLInputElement).value) : "";
  const shown = textOf(element) || (isField(element) || isForm(element) ? "" : pictured(element));
  return said.find(Boolean) || own || shown;
}

/** The words of a field's own label, without those of a list or a box that stands in it. */
export function labelOf(element: Element): string {
  // A form has no labels, but may have a field that is called so.
  const [label] = (!isForm(element) && (element as HTMLInputElement).labels) || [];
  if (label) return clean(wordsIn(label));
  const ids = attribute(element, "aria-labelledby").split(/\s+/).filter(Boolean);
  const named = ids.map((id) => element.ownerDocument.getElementById(id));
  return clean(named.map((one) => (one ? rendered(one) : "")).join(" "));
}

/** What a field says of itself. */
export const ownWords = (element: Element): string =>
  [
    attribute(element, "aria-label"),
    labelOf(element),
    attribute(element, "placeholder"),
    attribute(element, "name"),
    attribute(element, "id"),
  ].join(" ");

const STEADY_ID = /^[A-Za-z][\w-]{0,80}$/;

/** A short way to the element: from the nearest id that is its own and doesn't look counted. */
function pathOf(element: Element): string {
  const parts: string[] = [];
  for (let at: Element | null = element; at && parts.length < 6; at = at.parentElement) {
    const id = attribute(at, "id");
    if (
      STEADY_ID.test(id) &&
      !/\d{4}/.test(id) &&
      at.ownerDocument.querySelectorAll(`#${CSS.escape(id)}`).length === 1
    ) {
      parts.unshift(`#${CSS.escape(id)}`);
      break;
    }
    parts.unshift(partOf(at));
  }
  return parts.join(" > ");
}

function partOf(element: Element): string {
  const name = attribute(element, "name");
  const named = name && name.length <= 80 ? `[name="${name.replace(/["\\]/g, "\\$&")}"]` : "";
  // Three boxes for a map, a block and a lot may have one name.
  if (named && !hasNamesake(element, name)) return element.localName + named;
  // Not by the parent's list: a form with a field named "children" gives that field in its place.
  const before = siblings(element, ["previousElementSibling"]).length;
  return element.localName + named + (siblings(element).length ? `:nth-of-type(${before + 1})` : "");
}

const hasNamesake = (element: Element, name: string): boolean =>
  siblings(element).some((one) => attribute(one, "name") === name);

/** Those of its kind beside an element, before it and after it. */
export function siblings(
  element: Element,
  ways: readonly ("previousElementSibling" | "nextElementSibling")[] = ["previousElementSibling", "nextElementSibling"],
): Element[] {
  const alike: Element[] = [];
  for (const way of ways)
    for (let at = element[way]; at; at = at[way]) if (at.localName === element.localName) alike.push(at);
  return alike;
}

const AROUND = "form, fieldset, [role=search i], [role=form i], section, table";

/** What a field named for a PIN is beside: a sign-in's words, or a parcel search's. */
export function nearOf(element: Element): string {
  const container = (element as HTMLInputElement).form ?? element.closest(AROUND);
  let box: Element | null = container;
  if (!box || rendered(box).length > 3000) {
    box = element.parentElement;
    for (let i = 0; i < 3 && box?.parentElement && rendered(box.parentElement).length <= 1500; i++)
      box = box.parentElement;
  }
  const others =
    container?.localName === "form" ? Array.from((container as HTMLFormElement).elements).slice(0, 40) : [];
  const names = ["name", "id", "aria-label", "placeholder"];
  const words = [
    box ? rendered(box) : "",
    ...others.flatMap((other) => names.map((name) => attribute(other, name))),
    ...["id", "name", "action", "aria-label"].map((name) => (container ? attribute(container, name) : "")),
    element.ownerDocument.title,
  ];
  return collapsed(words.join(" ")).slice(0, 600);
}
