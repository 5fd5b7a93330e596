import { cut } from "../cut";
import type { RecordedStep, StepElement, Tab } from "../types";
import { plainUrl } from "./addresses";
import { hiddenOf, typedOf } from "./known";

const MOST_TITLE = 200;

export interface Leaving {
  address(address: string): string;
  title(title: string): string;
  step(step: RecordedStep): RecordedStep;
}

/** Takes the secrets out of what a tab kept. More of them are known by the time that it leaves the device. */
export function leaving(tab: Tab): Leaving {
  const hidden = hiddenOf(tab);
  const isTyped = typedOf(tab);
  const address = (given: string) => plainUrl(given, tab.secret, hidden, tab.plain);
  // Until a page has a title, the browser gives its address in place of one.
  const title = (given: string) => (isAddress(given) || isTyped(given) ? "" : cut(given, MOST_TITLE));

  function element(el: StepElement): StepElement {
    const { href, ...words } = el;
    const kept = Object.entries(words).filter(([, text]) => !isTyped(text));
    const plain = href && address(href);
    return { ...Object.fromEntries(kept), ...(plain && { href: plain }) };
  }

  function step(given: RecordedStep): RecordedStep {
    if (given.kind === "visit") return { ...given, url: address(given.url ?? ""), title: title(given.title ?? "") };
    const { value, ...rest } = given;
    const plain = { ...rest, ...(given.el && { el: element(given.el) }) };
    if (value === undefined) return plain;
    return isTyped(value) ? { ...plain, secret: "hidden" } : { ...plain, value };
  }

  return { address, title, step };
}

const isAddress = (title: string): boolean =>
  /^(?:https?:\/\/)?(?:[\w-]+\.)+[a-z]{2,}(?::\d+)?(?:[/?#]|$)/i.test(title.trim());

/** Where somebody signs in, an address is no more than the way there. */
export function wayOf(tab: Tab, address: string): string {
  if (!URL.canParse(address)) return "";
  const { origin, pathname } = new URL(address);
  return leaving(tab).address(origin + pathname);
}
