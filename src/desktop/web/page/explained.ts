import { isPlain } from "../secrets/plain";
import { isPinWord } from "../secrets/words";
import type { SecretKind } from "../types";
import { typeOf } from "./describe";
import { attribute } from "./elements";
import { type Form, formOf } from "./forms";
import { labelAt } from "./labels";
import { asksWho, CAPTCHA, signsIn, takesDown } from "./private-words";
import type { Item } from "./reading-order";
import { type Asked, askedBy, SAYS_SEARCH } from "./search-words";
import type { SecretFields } from "./secret-fields";

/** A box as its form asks for it. */
interface Box {
  at: Element;
  label: string;
  /** What it holds by its own words, when that is a secret. */
  secret: SecretKind | "";
  /** It asks its owner who they are, or for what only they know. */
  who: boolean;
  asks: Asked | null;
}

/** What is asked for in a form, and which of it is part of a search of records. */
export interface Explained {
  /** Somebody signs in, proves who they are or pays here. */
  signsIn: boolean;
  boxes: ReadonlyMap<Element, Box>;
  /** Whether the value of one of its boxes is part of a search. */
  explains(box: Element, value: string): boolean;
  /** All that is typed here is the search's own, but for what shows that no program asks. */
  isSearch: boolean;
}

/** How much of a form is a search: all of it, its records' own things alone, or nothing. */
type Trust = "all" | "records" | "none";

export function explain(items: readonly Item[], form: Form, { kindOf, isSure }: SecretFields): Explained {
  const boxes = form.boxes.map((i): Box => {
    const { at, is } = items[i]!;
    const label = is === "tick" ? "" : labelAt(items, i);
    const names = ["name", "id"].map((name) => attribute(at, name)).join(" ");
    const words = `${label} ${attribute(at, "placeholder")}`;
    if (is === "tick") return { at, label, secret: "", who: false, asks: null };
    const secret = kindOf(at, label);
    if (!secret && isPinWord(`${words} ${names}`)) return { at, label, secret, who: false, asks: "record" }; // a parcel's
    return { at, label, secret, who: asksWho(words), asks: askedBy(label) ?? named(names, label) };
  });
  const said = headings(items, form);
  const isSignIn =
    boxes.some(({ at, label }) => isSure(at, label)) ||
    signsIn(said.own) ||
    (form.does === "other" && signsIn(buttonOf(items, form)));
  const trust = isSignIn ? "none" : trustIn(items, form, boxes, said);
  const byElement = new Map(boxes.map((box) => [box.at, box]));

  function explains(at: Element, value: string): boolean {
    const box = byElement.get(at);
    if (!box || trust === "none" || value.includes("@")) return false;
    if (isTick(at)) return trust === "all";
    if (box.secret || box.who) return false;
    return trust === "records" ? box.asks === "record" : box.asks !== null || isPlain(value);
  }
  return { signsIn: isSignIn, boxes: byElement, explains, isSearch: trust === "all" };
}

/** What those who wrote the page call a box, where its label says nothing known. */
function named(names: string, label: string): Asked | null {
  const asks = askedBy(names);
  return label && asks !== "record" ? null : asks;
}

export const isTick = (element: Element): boolean => /^(?:checkbox|radio)$/.test(typeOf(element));

const buttonOf = (items: readonly Item[], { button }: Form): string => (button === null ? "" : items[button]!.words);

function trustIn(items: readonly Item[], form: Form, boxes: readonly Box[], { own, all }: Headings): Trust {
  const { does } = form;
  if (does === "other") return "none";
  const records = boxes.filter(({ asks, who, secret }) => asks === "record" && !who && !secret);
  const least = records.length ? "records" : "none";
  const isAsked = boxes.some((box) => (box.who || box.secret) && !isHarmless(items, form, box, records.length > 0));
  if (isAsked || isPostal(boxes, form)) return least;
  if (does === "searches") return "all";
  if (takesDown(own) && !SAYS_SEARCH.test(own)) return least;
  const asked = boxes.filter(({ at }) => !isTick(at)).map(({ asks }) => asks);
  if (records.length || (SAYS_SEARCH.test(all) && asked.some(Boolean))) return "all";
  return does === "shows" && asked.every(Boolean) ? "all" : "none";
}

/** A search may ask for the characters in a picture, and an assessor's for a property's account. */
function isHarmless(items: readonly Item[], { boxes }: Form, { label, secret }: Box, asksRecords: boolean): boolean {
  if (/account|acct/i.test(label) && secret === "payment") return asksRecords;
  if (CAPTCHA.test(label) && asksRecords) return true;
  const around = items.slice(Math.max(0, boxes[0]! - 1), boxes.at(-1)! + 4);
  const isPictured = around.some(
    ({ is, words }) => is === "picture" && /captcha|verif|secur|code|rand|challenge/i.test(words),
  );
  return isPictured && /captcha|code|character|letters|text|picture|image/i.test(label);
}

/** Where a copy is to be sent. */
function isPostal(boxes: readonly Box[], { does }: Form): boolean {
  const asks = (what: RegExp) => boxes.some(({ label }) => what.test(label));
  return does !== "searches" && asks(/name/i) && asks(/street|address/i) && asks(/\bzip\b|postal|\bstate\b|\bcity\b/i);
}

interface Headings {
  /** What is said of this form alone. */
  own: string;
  /** And of the page around it. */
  all: string;
}

const MOST_HEADING = 200;

/** Many an old page has no headings, only words in large letters above its boxes. */
function leading(items: readonly Item[], first: number): string {
  const words: string[] = [];
  for (let i = first - 1; items[i]?.is === "words" && words.length < 5; i--) words.push(items[i]!.words);
  return words.reverse().join(" ").slice(-MOST_HEADING);
}

function headings(items: readonly Item[], { boxes, button, within }: Form): Headings {
  const first = boxes[0] ?? button ?? 0;
  const last = button ?? boxes.at(-1) ?? first;
  const own: string[] = [];
  for (let i = first; i <= last; i++) if (items[i]!.is === "heading") own.push(items[i]!.words);
  own.push(leading(items, first));
  const above: string[] = [];
  let isOthers = false;
  for (let i = first - 1; i >= 0 && above.length < 2; i--) {
    const { is, words, at } = items[i]!;
    // The heading of a sign-in that stands between isn't this form's.
    if (is === "button" && signsIn(words)) isOthers = true;
    if (is !== "heading") continue;
    if (!above.length && !isOthers) own.push(words.slice(0, MOST_HEADING));
    above.push(words.slice(0, MOST_HEADING));
    if (at.localName === "h1") break;
  }
  const page = items[first]!.at.ownerDocument;
  const { title, location } = page;
  if (!own.length && !isOthers) own.push(title);
  const isWhole = within && boxes.every((i) => formOf(items[i]!.at) === within);
  const named =
    within && isWhole ? ["id", "name", "action", "role", "aria-label"].map((name) => attribute(within, name)) : [];
  const region = items[first]!.at.closest("[role=search i], search") ? "search" : "";
  return { own: own.join(" "), all: [...own, ...above, title, location?.pathname ?? "", ...named, region].join(" ") };
}
