import { asksForPin, isSearch } from "../secrets/words";
import type { SecretKind } from "../types";
import { isField, nearOf, ownWords } from "./describe";
import { attribute, rendered } from "./elements";
import type { SecretFields } from "./secret-fields";

/** A form, or all of a page that stands in none. */
type Part = Element | Document;

/** Where somebody signs in, proves who they are or pays, and with what. */
interface Place {
  within: Part;
  kind: SecretKind;
}

export interface Places {
  /** The page may have changed since. */
  lookAgain(): void;
  /** What is proved or paid with where this element stands; empty where somebody searches or reads. */
  kindAt(element: Element): SecretKind | "";
  /** Takes what the owner does, and tells whether it belongs to signing in or paying. */
  isSignIn(element: Element, does: "looks" | "acts"): boolean;
  /** The fields of the form that this element stands in. */
  fieldsWith(element: Element): Element[];
}

const FIELDS = "input, textarea, select, [contenteditable]";
const BUTTONS = "button, input[type=submit i], input[type=button i], input[type=image i]";
const MOST_FIELDS = 1000;

/**
 * Tells where somebody signs in, proves who they are or pays. There no value is kept, whatever it looks like: there would
 * always be one more shape of a secret. `roots` are the open shadow roots that were met.
 */
export function createPlaces({ kindOf, isSure }: SecretFields, roots: ReadonlySet<ShadowRoot>): Places {
  /** Keys for a PIN, pressed one after the other. */
  const keypads = new Set<Element>();
  let signedInAt: Part | null = null;
  const known = new Map<Part, Place[]>();

  function within(part: Part, what: string): Element[] {
    const page = part.ownerDocument ?? (part as Document);
    const inside = [...roots].filter((root) => root.ownerDocument === page && root.isConnected);
    const all = [page, ...inside].flatMap((root) => [...root.querySelectorAll(what)]);
    return all.slice(0, MOST_FIELDS).filter((element) => partOf(element) === part);
  }

  function placesIn(part: Part): Place[] {
    if (!known.has(part)) known.set(part, judged(part));
    return known.get(part)!;
  }

  function judged(part: Part): Place[] {
    if ([...keypads].some((keypad) => isThere(keypad) && partOf(keypad) === part))
      return [{ within: part, kind: "password" }];
    const secrets = within(part, FIELDS).flatMap((field) => {
      const kind = isField(field) && isThere(field) ? kindOf(field) : "";
      return kind ? [{ field, kind }] : [];
    });
    if (!secrets.length) return [];
    if (!searches(part))
      return [{ within: part, kind: (secrets.find(({ field }) => isSure(field)) ?? secrets[0]!).kind }];
    // Many an assessor's search has a box for the account number, and many a page one form for its search and its sign-in.
    return secrets
      .filter(({ field }) => isSure(field))
      .map(({ field, kind }) => ({ within: panelOf(field, part), kind }));
  }

  function searches(part: Part): boolean {
    const buttons = within(part, BUTTONS).map((button) => `${rendered(button)} ${attribute(button, "value")}`);
    if (part.nodeType === Node.DOCUMENT_NODE)
      return isSearch([...within(part, FIELDS).map(ownWords), ...buttons].join(" "));
    const form = part as Element;
    const said = ["id", "name", "action", "role", "aria-label"].map((name) => attribute(form, name));
    return isSearch([rendered(form), ...said, ...buttons].join(" "));
  }

  const placeOf = (element: Element): Place | undefined =>
    placesIn(partOf(element)).find(({ within }) => holds(within, element));

  function isSignIn(element: Element, does: "looks" | "acts"): boolean {
    const keypad = does === "acts" ? keypadOf(element) : null;
    if (keypad) {
      keypads.add(keypad);
      known.clear();
    }
    const place = placeOf(element);
    if (place) {
      if (does === "acts") signedInAt = place.within;
      return signedInAt === place.within;
    }
    if (isField(element)) signedInAt = null;
    if (!signedInAt?.isConnected) return false;
    // Its button may stand beside it.
    const part = partOf(element);
    const around = signedInAt.nodeType === Node.DOCUMENT_NODE ? signedInAt : partOf(signedInAt as Element);
    return (part === around || part.nodeType === Node.DOCUMENT_NODE) && placesIn(around).length > 0;
  }

  return {
    lookAgain: () => known.clear(),
    kindAt: (element) => placeOf(element)?.kind ?? "",
    isSignIn,
    fieldsWith: (element) => within(partOf(element), FIELDS),
  };
}

const isThere = (element: Element): boolean => element.isConnected && element.getClientRects().length > 0;

const hostOf = (element: Element): Element | null => (element.getRootNode() as ShadowRoot).host ?? null;

function partOf(element: Element): Part {
  for (let at: Element | null = element; at; at = hostOf(at)) {
    const form = at.closest("form") ?? ownerOf(at);
    if (form) return form;
  }
  return element.ownerDocument;
}

/** The form that a field or button names as its own, from outside it. */
const ownerOf = (element: Element): Element | null =>
  element.hasAttribute("form") ? ((element as HTMLInputElement).form ?? null) : null;

function holds(part: Part, element: Element): boolean {
  for (let at: Element | null = element; at; at = hostOf(at)) if (part.contains(at)) return true;
  return partOf(element) === part;
}

/** What belongs to one sign-in in a larger form: its fields with their button. */
function panelOf(secret: Element, part: Part): Part {
  for (let at = secret.parentElement ?? hostOf(secret); at && at !== part; at = at.parentElement ?? hostOf(at)) {
    const fields = [...at.querySelectorAll(FIELDS)].filter((field) => isField(field) && isThere(field));
    if (fields.length > 1 && at.querySelector(BUTTONS)) return at;
  }
  return part;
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
