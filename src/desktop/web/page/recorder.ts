import { mark } from "../secrets/mark";
import { isPinWord, secretWords } from "../secrets/words";
import { costs } from "./costs";
import { describe, isField, nearOf, ownWords, typeOf } from "./describe";
import { attribute, isFrame, pageIn } from "./elements";
import { collapsed } from "./press";

const FRAMES_DEEP = 4;
const LOOK_AGAIN_MS = 1000;
const MOST = 200;
const PRESSED =
  "a, button, input, select, textarea, label, summary, option, [role], [onclick], td, th, li, [contenteditable]";

/**
 * Takes the owner's steps in a visited page. It runs in a world of its own, which the page can't see, and speaks to the app
 * through console lines that begin with the tab's secret word. A secret's value never leaves the page: only that there is
 * one, and a mark by which a request that carries it is known.
 */
export function recorder(nonce: string): void {
  const own = window as unknown as { __corvaneRecorder?: true };
  if (own.__corvaneRecorder) return;
  own.__corvaneRecorder = true;
  const hooked = new WeakSet<Document>();
  /** A switch may turn a password into plain text; what was one stays one. */
  const passwords = new WeakSet<Element>();

  const send = (message: Record<string, unknown>): void => console.debug(nonce + JSON.stringify(message));

  function secretOf(field: Element): string {
    const type = typeOf(field);
    if (type === "password") passwords.add(field);
    if (passwords.has(field)) return "password";
    const filled = attribute(field, "autocomplete").toLowerCase();
    if (filled.includes("password") || filled === "one-time-code") return "password";
    if (/^(?:cc|transaction)-/.test(filled)) return "payment";
    if (/\bbday/.test(filled)) return "personal";
    if (type === "email" || /\b(?:username|email)\b/.test(filled)) return "username";
    const words = ownWords(field);
    return secretWords(words, isPinWord(words) ? nearOf(field) : "") || (type === "hidden" ? "hidden" : "");
  }

  const textIn = (field: Element): string =>
    (field as HTMLInputElement).value ?? (field as HTMLElement).textContent ?? "";

  function entered(kind: "type" | "choose", field: Element, value: string): void {
    const secret = secretOf(field);
    send({ kind, el: describe(field), ...(secret ? { secret } : { value: collapsed(value).slice(0, MOST) }) });
  }

  const listeners: Record<string, (target: Element, path: Element[]) => void> = {
    focusin(target) {
      if (typeOf(target) === "password") passwords.add(target);
    },
    click(target, path) {
      const pressed = path.find((element) => element.matches(PRESSED)) ?? target;
      if (isField(pressed)) return; // its value is a step when it changes
      const { href, price } = costs(pressed);
      const el = { ...describe(pressed), ...(href && { href }) };
      send({ kind: "click", el, ...(price && { price }) });
    },
    change(target) {
      if (target.localName === "select") {
        const [option] = (target as HTMLSelectElement).selectedOptions;
        entered("choose", target, option?.label || option?.text || "");
      } else if (isField(target)) entered("type", target, textIn(target));
    },
    submit(target) {
      send({ kind: "submit", el: describe(target) });
    },
    input(target) {
      const secret = isField(target) ? secretOf(target) : "";
      if (secret && secret !== "hidden")
        send({ kind: "mark", field: describe(target).css, mark: mark(nonce, textIn(target)) });
    },
  };

  function hook(page: Document): void {
    if (hooked.has(page)) return;
    hooked.add(page);
    for (const [name, listener] of Object.entries(listeners)) {
      const heard = (event: Event): void => {
        if (!event.isTrusted) return; // the page's own doing, not the owner's
        const path = event.composedPath().filter((one): one is Element => (one as Node).nodeType === Node.ELEMENT_NODE);
        if (path[0]) listener(path[0], path);
      };
      // Before any of the page's own listeners on an element can stop it.
      page.addEventListener(name, heard, true);
    }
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
