import { carriedAs, lettersOf, marker } from "../secrets/mark";
import { isCode, markingOf } from "../secrets/marking";
import { costs } from "./costs";
import { describe, isField, typeOf } from "./describe";
import { attribute, isFrame, pageIn } from "./elements";
import { createPlaces } from "./places";
import { collapsed } from "./press";
import { createSecretFields } from "./secret-fields";

const FRAMES_DEEP = 4;
const LOOK_AGAIN_MS = 1000;
const MOST = 200;
const PRESSED =
  "a, button, input, select, textarea, label, summary, option, [role], [onclick], td, th, li, [contenteditable]";

/**
 * Takes the owner's steps in a visited page. It runs in a world of its own, which the page can't see, and speaks to the app
 * through console lines that begin with the tab's secret word. A secret's value never leaves the page: only that there is
 * one, and a mark by which a request that carries it is known. `key` keys the marks.
 */
export function recorder(nonce: string, key: string): void {
  const own = window as unknown as { __corvaneRecorder?: true };
  if (own.__corvaneRecorder) return;
  own.__corvaneRecorder = true;
  const { mark: markOf } = marker(key);
  const roots = new Set<ShadowRoot>();
  const secretFields = createSecretFields();
  const places = createPlaces(secretFields, roots);
  const numberOf = numbered();
  const told = new WeakSet<Event>();
  /** The owner typed where nobody can hear it: in a part that the page keeps closed. */
  let isClosed = false;
  let isSignIn = false;

  const send = (message: Record<string, unknown>): void => console.debug(nonce + JSON.stringify(message));

  /** Whether the owner is signing in or paying: the app keeps nothing of what the page sends and shows meanwhile. */
  function place(target: Element, does: "looks" | "acts"): void {
    isSignIn = isClosed || places.isSignIn(target, does);
    send({ kind: "place", signIn: isClosed ? "unheard" : isSignIn && "heard" }); // each time: going back may bring this page again, with another between
  }

  function entered(kind: "type" | "choose", element: Element, value: string): void {
    const own = secretFields.kindOf(element);
    const around = own ? "" : places.kindAt(element);
    // Beside a password stands a user name, whatever it is called.
    const secret = own || (around === "password" ? "username" : around);
    const kept = secret ? { secret, ...(!own && { beside: true }) } : { value: collapsed(value).slice(0, MOST) };
    send({ kind, field: numberOf(element), el: describe(element), ...kept });
  }

  function markField(field: Element): void {
    const own = isField(field) && field.localName !== "select" ? secretFields.kindOf(field) : "";
    const kind = own || (isField(field) && places.kindAt(field) === "password" ? "username" : "");
    if (!kind || kind === "hidden") return;
    const value = textIn(field);
    const [name = ""] = value.split("@");
    for (const text of new Set([value, name])) {
      const as = markingOf(kind, text, !own);
      const letters = lettersOf(text);
      const by = numberOf(field) + (text === value ? "" : "@");
      if (as) send({ kind: "mark", field: by, mark: markOf(letters), letters: letters.length, as });
    }
  }

  /** What stands in the fields may never have been typed: a password manager or the site filled it in. */
  function markAll(target: Element): void {
    const fields = places.fieldsWith(target);
    const typed = new Set(fields.filter(isField).map(textIn));
    for (const field of fields) {
      const value = textIn(field);
      if (typeOf(field) !== "hidden") markField(field);
      else if (value.length <= MOST && isCode(value) && !typed.has(value))
        send({ kind: "carried", mark: markOf(carriedAs(attribute(field, "name"), value)) });
    }
  }

  const listeners: Record<string, (target: Element, path: Element[]) => void> = {
    focusin(target) {
      place(target, "looks");
    },
    click(target, path) {
      const pressed = path.find((element) => element.matches(PRESSED)) ?? target;
      place(pressed, "acts");
      if (isField(pressed)) return; // its value is a step when it changes
      if (pressed.localName === "label" && (pressed as HTMLLabelElement).control) return; // the browser presses that next
      markAll(pressed);
      const { href, price } = costs(pressed);
      const el: Record<string, string> = { ...describe(pressed), ...(href && { href }) };
      if (isSignIn && !isPlainButton(pressed, el.name)) Object.assign(el, { name: "", text: "", label: "" });
      send({ kind: "click", el, ...(price && { price }) });
    },
    change(target) {
      if (!isField(target)) return;
      place(target, "acts");
      if (target.localName === "select") {
        const [option] = (target as HTMLSelectElement).selectedOptions;
        entered("choose", target, option?.label || option?.text || "");
      } else entered("type", target, textIn(target));
    },
    submit(target) {
      place(target, "acts");
      markAll(target);
      send({ kind: "submit", el: describe(target) });
    },
    input(target) {
      isClosed ||= target.localName.includes("-") && !isField(target);
      place(target, "acts");
      markField(target);
    },
  };

  function heard(event: Event): void {
    if (!event.isTrusted || told.has(event)) return; // the page's own doing, not the owner's
    told.add(event);
    try {
      take(event);
    } catch {
      send({ kind: "place", signIn: "unheard" }); // a page that can't be judged may be one to sign in on
    }
  }

  function take(event: Event): void {
    if (event.type !== "input") places.lookAgain(); // with each key it would slow the typing down
    const path = event.composedPath();
    for (const one of path) if (isShadowRoot(one)) hookRoot(one);
    remember(path);
    const elements = path.filter((one): one is Element => (one as Node).nodeType === Node.ELEMENT_NODE);
    if (elements[0]) listeners[event.type]!(elements[0], elements);
  }

  /** The owner goes on in a frame of another site, perhaps to sign in or to pay there. */
  function left({ target }: Event): void {
    const frame = (target as Window).document?.activeElement;
    if (frame && isFrame(frame) && !pageIn(frame)) send({ kind: "place", signIn: "unheard" });
  }

  /** A page that writes itself again loses its listeners, and has others by the next key. */
  const rewritten = new MutationObserver(() => frames(document, 0));

  /** Adding what is there already does nothing. */
  function hook(page: Document): void {
    rewritten.observe(page, { childList: true });
    // Before any of the page's own listeners on an element can stop it.
    for (const name of Object.keys(listeners)) page.addEventListener(name, heard, true);
    page.defaultView?.addEventListener("blur", left);
    secretFields.remember(page);
  }

  /** These two don't leave a shadow root. */
  function hookRoot(root: ShadowRoot): void {
    roots.add(root);
    for (const name of ["change", "submit"]) root.addEventListener(name, heard, true);
  }

  function remember(path: EventTarget[]): void {
    for (const one of path) if (isShadowRoot(one) || isDocument(one)) secretFields.remember(one);
  }

  function frames(page: Document, depth: number): void {
    hook(page);
    if (depth >= FRAMES_DEEP) return;
    for (const frame of page.querySelectorAll("iframe, frame")) {
      const inner = isFrame(frame) ? pageIn(frame) : null;
      if (inner) frames(inner, depth + 1);
    }
  }

  frames(document, 0);
  setInterval(() => frames(document, 0), LOOK_AGAIN_MS);
}

const textIn = (field: Element): string =>
  (field as HTMLInputElement).value ?? (field as HTMLElement).textContent ?? "";

const isShadowRoot = (one: EventTarget): one is ShadowRoot =>
  (one as Node).nodeType === Node.DOCUMENT_FRAGMENT_NODE && "host" in one;

const isDocument = (one: EventTarget): one is Document => (one as Node).nodeType === Node.DOCUMENT_NODE;

/** Gives each element a word of its own. Their paths may be alike. */
function numbered(): (element: Element) => string {
  const page = crypto.getRandomValues(new Uint32Array(2)).join("-");
  const numbers = new WeakMap<Element, number>();
  let count = 0;
  return (element) => {
    if (!numbers.has(element)) numbers.set(element, ++count);
    return `${page}-${numbers.get(element)}`;
  };
}

/** Whether a button's words say what it does, and not a code or a name: those have digits or signs. */
const isPlainButton = (pressed: Element, name = ""): boolean =>
  /^(?:a|button|input|summary)$/.test(pressed.localName) && /^[^\d@]{2,}$/.test(name);
