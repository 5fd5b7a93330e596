import { near, open } from "./around";
import { first } from "./box-kind";
import { nearCosts, PRICE, pageCosts, searchCosts } from "./cost-words";
import { attribute, rendered } from "./elements";
import { collapsed, press } from "./press";

/** Where a click may cost money: by its own words, in the box around it, or on the page; "turn" turns a document's page. */
export type PriceMark = "own" | "near" | "page" | "turn" | "";

/** Judged as the click finds the page, before the page's own scripts hear of it. */
export const costs = (element: Element): { href: string; price: PriceMark } => ({
  href: addressOf(element),
  price: surePriceOf(element),
});

function surePriceOf(element: Element): PriceMark {
  try {
    return priceOf(element);
  } catch {
    return "near"; // a page that can't be judged may charge
  }
}

function addressOf(element: Element): string {
  const link = element.closest("a[href]") as HTMLAnchorElement | null;
  const form = (element as HTMLInputElement).form ?? element.closest("form");
  const address = link
    ? link.href
    : element.hasAttribute("formaction")
      ? (element as HTMLButtonElement).formAction
      : form && actionOf(form);
  const text = String(address ?? "");
  return /^https?:/i.test(text) ? text.slice(0, 2000) : "";
}

/** Asked of every form alike: one may have a field that is called "action". */
const actionOf = (form: HTMLFormElement): string =>
  Object.getOwnPropertyDescriptor(HTMLFormElement.prototype, "action")!.get!.call(form);

function priceOf(element: Element): PriceMark {
  if (PRICE.test(ownWords(element))) return "own";
  const around = near(element);
  const page = open(element, false);
  if (nearCosts(around.near) || around.unread || page.open.some(nearCosts)) return "near";
  if (!pageCosts(page.words)) return "";
  const kind = press(element);
  if (kind === "turn") return "turn";
  if (kind === "paging" || kind === "back") return "";
  return kind === "search" && !searchCosts(page.words) ? "" : "page";
}

const MOST_TEXT = 300;

function ownWords(element: Element): string {
  const text = rendered(element);
  const { type, value } = element as HTMLInputElement;
  return [
    text.length <= MOST_TEXT ? text : "",
    /^(?:button|submit|reset|image)$/i.test(String(type ?? "")) ? String(value ?? "") : "",
    attribute(element, "aria-label"),
    attribute(element, "title"),
    pictured(element),
  ].join(" ");
}

/** What the first picture inside an element that says anything says. */
export function pictured(element: Element): string {
  for (const picture of first(element.querySelectorAll("img, [role=img i], input[type=image i]"), 5)) {
    for (const name of ["alt", "title", "aria-label"]) {
      const said = collapsed(attribute(picture, name));
      if (said) return said.slice(0, 200);
    }
  }
  return "";
}
