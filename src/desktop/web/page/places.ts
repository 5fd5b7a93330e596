import { asksForPin, isSearch } from "../secrets/words";
import type { SecretKind } from "../types";
import { isField, nearOf } from "./describe";
import { attribute, rendered } from "./elements";
import type { SecretFields } from "./secret-fields";

/** A form, or all of a page that stands in none. */
export type Part = Element | Document;

export interface Places {
  /** The page may have changed since. */
  lookAgain(): void;
  /** What is proved or paid with where this element stands; empty where somebody searches or reads. */
  kindAt(element: Element): SecretKind | "";
  /** Takes what the owner does, and tells whether it belongs to signing in or paying. */
  isSignIn(element: Element, does: "looks" | "acts"): boolean;
  /** The fields that stand with this element. */
  fieldsWith(element: Element): Element[];
}

const FIELDS = "input, textarea, select, [contenteditable]";
const MOST_FIELDS = 1000;

/**
 * Tells where somebody signs in, proves who they are or pays. There no value is kept, whatever it looks like: there would
 * always be one more shape of a secret. `roots` are the open shadow roots that were met.
 */
export function createPlaces({ kindOf, isSure }: SecretFields, roots: ReadonlySet<ShadowRoot>): Places {
  /** Keys for a PIN, pressed one after the other. */
  const keypads = new Set<Element>();
  let signedInAt: Part | null = null;
  const kinds = new Map<Part, SecretKind | "">();

  function fieldsIn(part: Part): Element[] {
    const page = (part as Element).ownerDocument ?? part;
    const inside = [...roots].filter((root) => root.ownerDocument === page && root.isConnected);
    const all = [page as Document, ...inside].flatMap((root) => [...root.querySelectorAll(FIELDS)]);
    return all.slice(0, MOST_FIELDS).filter((field) => partOf(field) === part);
  }

  function kindOfPart(part: Part): SecretKind | "" {
    if (!kinds.has(part)) kinds.set(part, judged(part));
    return kinds.get(part)!;
  }

  function judged(part: Part): SecretKind | "" {
    if ([...keypads].some((keypad) => isThere(keypad) && partOf(keypad) === part)) return "password";
    const secrets = fieldsIn(part).filter((field) => isField(field) && isThere(field) && kindOf(field));
    const sure = secrets.find(isSure);
    if (sure) return kindOf(sure);
    // Many an assessor's search has a box for the account number.
    return secrets[0] && !searches(part) ? kindOf(secrets[0]) : "";
  }

  function isSignIn(element: Element, does: "looks" | "acts"): boolean {
    const keypad = does === "acts" ? keypadOf(element) : null;
    if (keypad) {
      keypads.add(keypad);
      kinds.clear();
    }
    const part = partOf(element);
    if (kindOfPart(part)) {
      if (does === "acts") signedInAt = part;
      return signedInAt === part;
    }
    // A form's own button may stand beside it.
    const isBeside = !isField(element) && part.nodeType === Node.DOCUMENT_NODE;
    return isBeside && !!signedInAt?.isConnected && kindOfPart(signedInAt) !== "";
  }

  return {
    lookAgain: () => kinds.clear(),
    kindAt: (element) => kindOfPart(partOf(element)),
    isSignIn,
    fieldsWith: (element) => fieldsIn(partOf(element)),
  };
}

const isThere = (element: Element): boolean => element.isConnected && element.getClientRects().length > 0;

function partOf(element: Element): Part {
  for (let at: Element | null = element; at; at = ((at.getRootNode() as ShadowRoot).host as Element) ?? null) {
    const form = at.closest("form") ?? ownerOf(at);
    if (form) return form;
  }
  return element.ownerDocument;
}

/** The form that a field or button names as its own, from outside it. */
const ownerOf = (element: Element): Element | null =>
  element.hasAttribute("form") ? ((element as HTMLInputElement).form ?? null) : null;

function searches(part: Part): boolean {
  if (part.nodeType === Node.DOCUMENT_NODE) return false; // nearly every page says "search" somewhere
  const form = part as Element;
  const buttons = [...form.querySelectorAll("input[type=submit i], input[type=button i], input[type=image i]")];
  const said = ["id", "name", "action", "role", "aria-label"].map((name) => attribute(form, name));
  return isSearch([rendered(form), ...said, ...buttons.map((button) => attribute(button, "value"))].join(" "));
}

const DIGITS = 10;

/** What holds a key for each of the ten digits, when one of them was pressed; or a picture that asks for a PIN. */
function keypadOf(element: Element): Element | null {
  if (element.localName === "canvas") return asksForPin(nearOf(element)) ? element : null;
  if (!isDigit(element)) return null;
  let around = element.parentElement;
  for (let i = 0; i < 4 && around; i++) {
    const digits = [...around.querySelectorAll("*")].slice(0, MOST_FIELDS).filter(isDigit).map(rendered);
    if (new Set(digits.map((digit) => digit.trim())).size === DIGITS) return around;
    around = around.parentElement;
  }
  return null;
}

const isDigit = (element: Element): boolean => element.childElementCount === 0 && /^\s*\d\s*$/.test(rendered(element));
